const DIGITS = 9;

/** Runs on a form with two amounts. Measures the time from typing a digit in one until the other has changed. */
export const otherAmountScript = (typed: 0 | 1) => `(async () => {
  const inputs = document.querySelectorAll("input");
  const [typed, other] = [inputs[${typed}], inputs[${1 - typed}]];
  const set = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value").set;
  const frame = () => new Promise(requestAnimationFrame);
  const times = [];
  for (let digit = 1; digit <= ${DIGITS}; digit += 1) {
    const before = other.value;
    const start = performance.now();
    set.call(typed, String(1000 + digit));
    typed.dispatchEvent(new Event("input", { bubbles: true }));
    while (other.value === before) await frame();
    await frame();
    times.push(performance.now() - start);
  }
  return times;
})()`;
