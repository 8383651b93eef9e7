/*
 * Drives the gallery's widgets in a real browser and checks layout, sheets, lists, dialogs, toasts
 * and payment confirmation with real mouse and touch input. Each journey loads its own gallery
 * page and shares only helpers and screen coordinates with the others. Two kinds of time are in
 * play: `page.clock` moves the page's own timers, while `waitForTimeout` lets real time pass.
 * Where the gap between clicks matters, positions are measured first, the clock is paused, and the
 * clicks then go to bare coordinates.
 */
import type { Page } from "playwright-core";
import { journey } from "./journey";
import { pauseClock, PHONE } from "./scene";
import { expectEqual, press, typeInto } from "./user";

const SMALL_PHONE = { width: 360, height: 640 };

/** Controls that are too small to tap, and text that's cut off without an ellipsis. */
const findLayoutProblems = (page: Page) =>
  page.evaluate(`(() => {
    const name = (element) => element.getAttribute("aria-label") || element.textContent;
    const isSeen = (element) => element.checkVisibility() && !element.closest("[aria-hidden=true]");
    const small = [...document.querySelectorAll("[role=button],[role=switch],[role=link],input")]
      .filter(isSeen)
      .filter((element) => {
        const { width, height } = element.getBoundingClientRect();
        return width < 43.5 || height < 43.5;
      });
    const cut = [...document.querySelectorAll("[dir=auto]")]
      .filter(isSeen)
      .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth + 1)
      .filter((element) => getComputedStyle(element).textOverflow !== "ellipsis");
    return [...small.map((e) => "too small: " + name(e)), ...cut.map((e) => "cut off: " + name(e))];
  })()`) as Promise<string[]>;

journey("the widgets can be tapped and read on a small phone", async ({ load, screenshot }) => {
  const page = await load("/gallery");
  // `allTextContents` doesn't wait for anything, so without this line it could return an empty
  // list.
  await page.getByRole("link").first().waitFor();
  const names = await page.getByRole("link").allTextContents();
  // With no names the loop below would check nothing and the journey would pass.
  if (names.length < 5) throw new Error("The gallery has fewer than five pages.");
  const problems: string[] = [];
  for (const name of names) {
    for (const size of [SMALL_PHONE, PHONE]) {
      // The size is set before the page loads, so the page is laid out for it from the start.
      await page.setViewportSize(size);
      await page.goto(`/gallery/${name}`);
      await page.getByLabel("All pages").waitFor();
      // Text measured in a fallback font has other widths, which would hide cut-off text or report
      // text that fits.
      await page.evaluate(() => document.fonts.ready);
      // One short side is enough for a report: a button of 100 by 43 is below the limit of 43.5.
      // The size of the screen isn't part of the message, so a problem found at both sizes gives
      // two equal lines, which the set below merges.
      problems.push(...(await findLayoutProblems(page)).map((problem) => `${name}, ${problem}`));
      await screenshot(page, `${name}-${size.width}`);
    }
  }
  // Problems are collected and thrown together, so one run lists them for the whole gallery.
  if (problems.length > 0) throw new Error([...new Set(problems)].join("\n"));
});

const CENTER_X = PHONE.width / 2;
const CENTER_Y = PHONE.height / 2;

journey(
  "a sheet closes when the user pulls it down, presses outside it, or uses Escape or Back",
  async ({ load, screenshot }) => {
    const page = await load("/gallery/sheets");
    const sheet = page.getByRole("dialog", { name: "List" });
    const open = async () => {
      // The second click lands outside the sheet, and must not close it.
      await page.getByRole("button", { name: "List", exact: true }).dblclick();
      await sheet.waitFor();
      // Leaves time for the sheet to slide in.
      await page.clock.runFor(1500);
    };
    // `steps` sets how many moves the distance is split into, and so how fast the pull looks. 60
    // pixels in 40 steps are 1.5 per move, a slow and short pull; 200 in 10 steps are 20 per move.
    const pull = async (from: number, distance: number, steps: number) => {
      await page.mouse.move(CENTER_X, from);
      await page.mouse.down();
      await page.mouse.move(CENTER_X, from + distance, { steps });
      await page.mouse.up();
    };
    // Waits for the overlay to be gone, not just the sheet, because an overlay that's still there
    // would catch the next click on the page.
    const waitUntilClosed = () =>
      page.getByTestId("bottom-sheet-overlay").waitFor({ state: "detached" });
    // Follows the sheet's position through a text inside it. A text that isn't visible has no box
    // and counts as 0, which the comparison below treats as having moved.
    const top = async () => (await page.getByText("Choose a payment").boundingBox())?.y ?? 0;

    await open();
    await screenshot(page, "sheet");
    const restingTop = await top();
    await pull(restingTop + 5, 60, 40);
    await page.clock.runFor(1500);
    if (Math.abs((await top()) - restingTop) > 1)
      throw new Error("The sheet didn't return to its position after a short pull.");
    await pull(restingTop + 5, 200, 10);
    await waitUntilClosed();

    await open();
    // A point near the top edge of the screen, above the sheet.
    await page.mouse.click(CENTER_X, 60);
    await waitUntilClosed();

    await open();
    await page.keyboard.press("Escape");
    await waitUntilClosed();

    await open();
    await page.goBack();
    await waitUntilClosed();
    // The button is still there, so Back closed the sheet without leaving the page.
    await page.getByRole("button", { name: "List", exact: true }).waitFor();

    await press(page, "Form");
    await page.clock.runFor(1500);
    const note = page.getByRole("textbox", { name: "Note" });
    await typeInto(note, "Rent");
    const { y, height } = (await note.boundingBox())!;
    // The distance and steps are those that closed the other sheet, so the only thing that should
    // keep this one open is that the pull starts inside a text field.
    await pull(y + height / 2, 200, 10);
    // `isVisible` answers at once, so a sheet that's closing needs time to disappear first.
    await page.clock.runFor(1500);
    if (!(await note.isVisible()))
      throw new Error("Selecting text with the mouse closed the sheet.");
  },
);

/** Swipes along the middle of the screen. */
async function createSwipe(page: Page, axis: "x" | "y" = "y") {
  // Playwright's mouse sends no touch events, so the swipe goes through the DevTools protocol,
  // which only Chromium offers.
  const finger = await page.context().newCDPSession(page);
  // `[axis]` comes last and replaces one of the two centre coordinates. With "y" and 200, the
  // finger is at the middle of the width, 200 pixels from the top.
  const touch = (type: "touchStart" | "touchMove", position: number) =>
    finger.send("Input.dispatchTouchEvent", {
      type,
      touchPoints: [{ x: CENTER_X, y: CENTER_Y, [axis]: position }],
    });
  return async (from: number, distance: number) => {
    await touch("touchStart", from);
    // The finger moves in 12 equal steps and ends exactly at `from + distance`: from 200 over 200
    // pixels, the first move is to about 216.7 and the last to 400.
    for (let step = 1; step <= 12; step += 1)
      await touch("touchMove", from + (distance * step) / 12);
    // The protocol requires an empty list of touch points when the last finger is lifted.
    await finger.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  };
}

journey(
  "a long list refreshes when pulled down at its top, by finger or by mouse",
  async (scene) => {
    const page = await scene.load("/gallery/list");
    const swipe = await createSwipe(page);
    await page.getByText("Payment 1", { exact: true }).waitFor();
    await swipe(200, 200);
    await page.getByTestId("refresh-success").waitFor();
    // The sign of the first refresh must be gone, or the wait after the mouse pull would be
    // satisfied by it.
    await page.getByTestId("refresh-success").waitFor({ state: "detached" });

    await page.mouse.move(CENTER_X, 200);
    await page.mouse.down();
    await page.mouse.move(CENTER_X, 400, { steps: 10 });
    await page.mouse.up();
    await page.getByTestId("refresh-success").waitFor();
    await page.getByTestId("refresh-success").waitFor({ state: "detached" });

    // Scrolling to the end must show the last row.
    await page.getByTestId("long-list").evaluate((list) => {
      list.scrollTop = list.scrollHeight;
    });
    await page.getByText("Payment 10000", { exact: true }).waitFor();
    // The list is now at its end, so the same downward swipe should scroll it and not refresh.
    await swipe(300, 200);
    await page.waitForTimeout(300);
    if (await page.getByTestId(/^refresh-/).isVisible())
      throw new Error("Scrolling back up refreshed the list.");
  },
);

journey("a swipe to the right doesn't go back to the previous page", async ({ load }) => {
  // Loading another page first gives the browser's history an entry to which a swipe could go
  // back.
  const page = await load("/gallery/dialogs");
  await page.goto("/gallery/list");
  await page.getByText("Payment 1", { exact: true }).waitFor();
  const swipe = await createSwipe(page, "x");
  await swipe(40, 300);
  // Gives an unwanted navigation time to happen before the address is read.
  await page.waitForTimeout(1000);
  expectEqual("Page", new URL(page.url()).pathname, "/gallery/list");
});

journey(
  "a finger scrolls the list in a sheet, and at the list's top pulls the sheet down",
  async (scene) => {
    const page = await scene.load("/gallery/sheets");
    const swipe = await createSwipe(page);
    const sheet = page.getByRole("dialog", { name: "List" });
    const list = page.getByTestId("sheet-list");
    const readScrollTop = () => list.evaluate((element) => element.scrollTop);
    /** The list keeps scrolling for a while after the finger is lifted. */
    const readRestingScrollTop = async (): Promise<number> => {
      // Two equal readings 100 ms apart count as rest; otherwise it starts over with new readings.
      const scrollTop = await readScrollTop();
      await page.waitForTimeout(100);
      return (await readScrollTop()) === scrollTop ? scrollTop : readRestingScrollTop();
    };

    await page.getByRole("button", { name: "List", exact: true }).click();
    await sheet.waitFor();
    await page.clock.runFor(1500);
    await swipe(700, -300);
    await page.waitForFunction(
      () => (document.querySelector("[data-testid=sheet-list]")?.scrollTop ?? 0) > 200,
    );
    const before = await readRestingScrollTop();
    // 150 pixels is less than the list has scrolled, over 200, so the finger shouldn't reach the
    // list's top and start pulling the sheet.
    await swipe(400, 150);
    await page.clock.runFor(1000);
    if ((await readRestingScrollTop()) >= before) throw new Error("The list didn't scroll back.");
    if (!(await sheet.isVisible())) throw new Error("Scrolling back closed the sheet.");

    // Jumps to the top directly, so that the next swipe begins there and moves the sheet from its
    // first step.
    await list.evaluate((element) => {
      element.scrollTop = 0;
    });
    await page.clock.runFor(200);
    await swipe(400, 250);
    await sheet.waitFor({ state: "detached" });
  },
);

journey(
  "the second click of a double click doesn't answer a question that just opened",
  async ({ load }) => {
    const page = await load("/gallery/dialogs");
    const questionButton = page.getByRole("button", { name: "Question", exact: true });
    const leaveButton = page.getByRole("button", { name: "Leave", exact: true });
    await questionButton.click();
    // The dialog is opened once just to learn where "Leave" appears, because the real attempt
    // leaves no time to look for it.
    const buttonBox = await leaveButton.boundingBox();
    await leaveButton.click();
    await leaveButton.waitFor({ state: "detached" });
    // However slow the machine is, the second click must follow the first immediately.
    await pauseClock(page);
    await questionButton.click();
    // `click` on a locator would first wait until the button is visible and stable, which is the
    // delay this test must avoid. The 20 pixels put the point inside the button's corner.
    await page.mouse.click(buttonBox!.x + 20, buttonBox!.y + 20);
    await page.clock.runFor(1000);
    if (!(await leaveButton.isVisible()))
      throw new Error("The second click answered a question that the user hasn't read.");
  },
);

journey(
  "users who keep clicking a toast's Close don't press the button below it",
  async ({ load }) => {
    const page = await load("/gallery/notices");
    const button = page.getByRole("button", { name: "Dark or light" });
    const toast = page.getByRole("alert").getByText(/^This is the toast/);
    // The icon changes when the button is pressed, so comparing its markup reveals a press that
    // got through the toast.
    const icon = await button.innerHTML();
    const { x, y, width, height } = (await button.boundingBox())!;
    const click = () => page.mouse.click(x + width / 2, y + height / 2);
    // However slow the machine is, the clicks must follow each other this quickly.
    await pauseClock(page);
    await press(page, "error");
    await page.clock.runFor(1000);
    await click();
    // With the click above, the clicks come 1000, 1220 and 1720 ms after the toast was requested.
    for (const pause of [220, 500]) {
      await page.clock.runFor(pause);
      await click();
    }
    await page.clock.runFor(1000);
    await toast.waitFor({ state: "detached" });
    expectEqual("The button's icon", await button.innerHTML(), icon);
    // The same click without the toast must change the icon, which proves that the coordinates
    // really hit the button.
    await click();
    await page.clock.runFor(1000);
    if ((await button.innerHTML()) === icon)
      throw new Error("Nothing would have happened without the toast, so this tested nothing.");
  },
);

journey("users who keep tapping don't confirm a payment that they haven't read", async (scene) => {
  const page = await scene.load("/gallery/summary");
  const openButton = page.getByRole("button", { name: /^Send/ });
  const confirmButton = page.getByRole("button", { name: "Confirm", exact: true });
  await openButton.click();
  await page.clock.runFor(1500);
  const { x, y, width, height } = (await confirmButton.boundingBox())!;
  const tap = () => page.mouse.click(x + width / 2, y + height / 2);
  // The first opening only served to measure the button. Its position is used again after the
  // summary is reopened.
  await press(page, "Back");
  // However slow the machine is, the taps must follow each other this quickly.
  await pauseClock(page);
  await openButton.click();
  // The pauses add up, so the taps come 250, 500, 900 and 1400 ms after opening. None of them may
  // confirm, though the last is later than a fixed delay of one second would cover.
  for (const pause of [250, 250, 400, 500]) {
    await page.clock.runFor(pause);
    await tap();
  }
  // After 700 ms without a tap, longer than each pause above, the next tap must count.
  await page.clock.runFor(700);
  await page.getByText("confirmed 0 times").waitFor();
  await tap();
  await page.clock.runFor(1000);
  await page.getByText("confirmed 1 times").waitFor();
});
