/**
 * Runs on a page. Measures the time from the end of an order's response to the first frame of its summary. `opener` is
 * the element to press, as a JavaScript expression.
 */
export const summaryScript = (opener: string, id: string) => `new Promise((resolve) => {
  performance.clearResourceTimings();
  const textIs = (text) => (one) => one.textContent === text && one.checkVisibility();
  const find = (text) => [...document.querySelectorAll("div")].find(textIs(text));
  ${opener}.click();
  const check = () => {
    if (!find("You pay")) return requestAnimationFrame(check);
    requestAnimationFrame(() => {
      const end = performance.now();
      const responses = performance.getEntriesByType("resource").filter(({ name }) => name.endsWith(${JSON.stringify(id)}));
      resolve(end - responses[0].responseEnd);
    });
  };
  check();
})`;
