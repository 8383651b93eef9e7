// Remittance: how soon its section of the card tab shows when its data is in memory, and typing in a long form.
import { choose } from "../../e2e/cardHolder";
import { openAsSender } from "../../e2e/remitter";
import { openScene } from "../../e2e/scene";
import { press, see } from "../../e2e/user";
import { DEFAULT_FIELDS } from "../../localnet/card/remit/corridors";
import { type Bench, median } from "./measurement";

/**
 * Odd, so that the median is the middle one of the measured openings.
 */
const ROUNDS = 7;
/**
 * Added to the form's default fields, with the titles "Field 0" to "Field 39". "Field 20", which
 * the typing script uses, is therefore in the middle of them.
 */
const FIELDS = 40;
/**
 * Each press adds one "x", so the field ends up with 30 of them.
 */
const KEYS = 30;

/** From pressing the section's tab to the first frame with its buttons. */
const OPEN_SECTION_SCRIPT = `new Promise((resolve) => {
  const tab = [...document.querySelectorAll('[role="tab"]')].find((one) => one.textContent === "Remittance");
  const start = performance.now();
  tab.click();
  const check = () => {
    const button = [...document.querySelectorAll('[role="button"]')].find((one) => one.textContent === "History");
    if (button?.checkVisibility()) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

/** How long each of several key presses takes to show. */
const TYPE_SCRIPT = `(async () => {
  const input = document.querySelector('[aria-label="Field 20"]');
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value").set;
  const times = [];
  for (let key = 0; key < ${KEYS}; key += 1) {
    const start = performance.now();
    setValue.call(input, input.value + "x");
    input.dispatchEvent(new Event("input", { bubbles: true }));
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    times.push(performance.now() - start);
  }
  return times;
})()`;

export const bench: Bench = async ({ browser, app }) => {
  const scene = await openScene({ browser, app });
  const { card } = scene.network.control;
  const { page } = await openAsSender(scene);
  // Waits until the section has shown its content once. The rounds below never reload the page, so
  // they find the data in memory.
  await see(page, "Payees");
  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // Leaves the section, so that its "History" button is hidden when the timed press comes. If it
    // were still visible, the first check would succeed immediately.
    await page.getByRole("tab", { name: "Tovi Card" }).click();
    await page.waitForTimeout(500);
    openings.push(await page.evaluate<number>(OPEN_SECTION_SCRIPT));
  }
  // The titles become the names by which the fields are found below. `on` lists the currency
  // chosen as the destination, and none of these fields has to be filled in.
  const more = Array.from({ length: FIELDS }, (_, index) => ({
    field_name: `field${index}`,
    field_title: `Field ${index}`,
    field_type: "input",
    field_user_type: "transfer",
    required: false,
    on: ["USD"],
  }));
  // Comes before the form is opened, so that the form gets the long list. The default fields are
  // kept, which is why the result speaks of more than 40.
  card.remitChange({ fields: [...DEFAULT_FIELDS, ...more] });
  await press(page, "Remit");
  await choose(page, "Destination", "USD");
  // The typing script looks its field up just once, without waiting, and would fail if the form
  // weren't there yet.
  await page.getByRole("textbox", { name: "Field 20" }).waitFor();
  // Each time runs until a timer set in the next frame's callback fires, so it usually includes
  // the rendering of that frame. Even an instant update therefore takes up to a frame, about 16 ms
  // on a 60 Hz display.
  const keys = await page.evaluate<number[]>(TYPE_SCRIPT);
  await scene.close();
  return [
    {
      name: "Opening the remittance section with its data in memory",
      value: `${median(openings).toFixed(0)} ms`,
      goal: "below 100 ms",
    },
    {
      name: `A key press in a send form of more than ${FIELDS} fields`,
      value: `${median(keys).toFixed(0)} ms, at most ${Math.max(...keys).toFixed(0)} ms`,
      goal: "below 50 ms",
    },
  ];
};
