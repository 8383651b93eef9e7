/**
 * Scrolls to the end of the list, loading page after page, and back up. Returns the longest time without a frame for
 * each.
 */
export const SCROLL_SCRIPT = `(async () => {
  const list = [...document.querySelectorAll("div")].find((box) =>
    box.scrollHeight > box.clientHeight + 1000 && getComputedStyle(box).overflowY !== "hidden");
  const frame = () => new Promise(requestAnimationFrame);
  let longest = 0;
  let last = await frame();
  const next = async () => {
    const now = await frame();
    longest = Math.max(longest, now - last);
    last = now;
  };
  let end = 0;
  for (let still = 0; still < 60; ) {
    still = list.scrollHeight === end ? still + 1 : 0;
    end = list.scrollHeight;
    list.scrollTop += 2000;
    await next();
  }
  const loading = longest;
  longest = 0;
  for (let top = end; top > 0; top -= 2000) {
    list.scrollTop = top;
    await next();
  }
  return { loading, scrolling: longest, end };
})()`;

/** In ms. */
export type ScrollTimes = { loading: number; scrolling: number };
