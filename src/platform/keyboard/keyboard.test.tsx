/*
 * Tests how the browser version fits the page, with a fake visual viewport whose height and zoom
 * the tests set. The listeners are added once and the page is shared, so each test sets focus,
 * height and scale itself.
 */
import { onScreenKeyboard } from "./";

const WINDOW_HEIGHT = 664;
const page = document.documentElement;
const visible = Object.assign(new EventTarget(), { height: WINDOW_HEIGHT, scale: 1 });
const field = document.body.appendChild(document.createElement("input"));
field.scrollIntoView = () => undefined;
const tapsEnd = () => new Promise((resolve) => setTimeout(resolve));

beforeAll(() => {
  // jsdom has no layout and would report a height of 0.
  Object.defineProperty(page, "clientHeight", { value: WINDOW_HEIGHT });
  Object.defineProperty(window, "visualViewport", { value: visible });
  window.scrollTo = () => undefined;
  window.CSS = { supports: () => false } as unknown as typeof CSS;
  // Has to follow the replacements above, since it reads `visualViewport` once and gives up if
  // there is none.
  onScreenKeyboard.adaptPage();
});

// A height of 373 hides 664 - 373 = 291 px, enough for a keyboard, while 600 hides only 64. 140 is
// below the minimum page height of 240.
test.each([
  ["the keyboard covers it", { height: 373 }, "373px"],
  ["the browser only shows a bar", { height: 600 }, ""],
  ["the keyboard leaves too little of it", { height: 140 }, ""],
  ["the user has zoomed in", { height: 332, scale: 2 }, ""],
])("the page ends above the keyboard or keeps its height: %s", (_case, change, height) => {
  field.focus();
  Object.assign(visible, { scale: 1 }, change);
  visible.dispatchEvent(new Event("resize"));
  expect(page.style.height).toBe(height);
});

test("the page gets its full height back even if the browser doesn't report that the keyboard has closed", async () => {
  field.focus();
  Object.assign(visible, { height: 373, scale: 1 });
  visible.dispatchEvent(new Event("resize"));
  field.blur();
  // A button that was tapped mustn't move before it's pressed.
  expect(page.style.height).toBe("373px");
  // The blur has already queued its own timer, so this later one resolves after the page was
  // fitted.
  await tapsEnd();
  expect(page.style.height).toBe("");
});
