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
  const nextFrame = async () => {
    const now = await frame();
    longest = Math.max(longest, now - last);
    last = now;
  };
  let height = 0;
  for (let unchanged = 0; unchanged < 60; ) {
    unchanged = list.scrollHeight === height ? unchanged + 1 : 0;
    height = list.scrollHeight;
    list.scrollTop += 2000;
    await nextFrame();
  }
  const loading = longest;
  longest = 0;
  for (let top = height; top > 0; top -= 2000) {
    list.scrollTop = top;
    await nextFrame();
  }
  return { loading, scrolling: longest };
})()`;

/** In ms. */
export type ScrollTimes = { loading: number; scrolling: number };
