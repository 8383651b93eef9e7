// A newcomer's first payment, made with only a mouse and a keyboard, or only a touchscreen.
import type { Locator } from "playwright-core";
import { createTestWallet } from "../localnet/testWallet";
import { journey } from "./journey";
import { verifyPhrase, openAccountForm, readPhrase } from "./newcomer";
import type { Scene } from "./scene";
import { confirm, enterPasscode, expectEqual, press, see, tapOrClick, typeInto } from "./user";

/** Users who select text with the mouse often release the button outside the field. */
async function retype(field: Locator, text: string) {
  const { mouse, keyboard } = field.page();
  const { x, y, width, height } = (await field.boundingBox())!;
  await mouse.move(x + width / 2, y + height / 2);
  await mouse.down();
  await mouse.move(x - 10, y + height / 2, { steps: 5 });
  await mouse.up();
  await keyboard.type(text);
}

async function makeFirstPayment(scene: Scene, pointer: "mouse" | "touch") {
  const { network, context } = scene;
  const { shortAddress: friend } = await createTestWallet(network);
  // An error on the page fails the journey, so this rules out presses by any other kind of pointer.
  await context.addInitScript((wanted) => {
    // Browsers on older phones lack this.
    if (wanted === "touch") Reflect.deleteProperty(URL, "canParse");
    addEventListener(
      "pointerdown",
      ({ pointerType }) => {
        if (pointerType !== wanted)
          throw new Error(`Something was pressed with the wrong kind of pointer: ${pointerType}.`);
      },
      true,
    );
    // A sheet must slide up smoothly, even if one of its fields gets focus in the meantime.
    addEventListener(
      "scroll",
      ({ target }) => {
        const { testid } = (target as HTMLElement).dataset ?? {};
        if (testid === "bottom-sheet-overlay")
          throw new Error("A sheet jumped to its focused field instead of rising smoothly.");
      },
      true,
    );
  }, pointer);
  const page = await scene.open();
  await openAccountForm(scene, page, /don't have/);
  const name = page.getByRole("textbox", { name: "Name" });
  await typeInto(name, pointer === "mouse" ? "Savimgs" : "Savings");
  if (pointer === "mouse") await retype(name, "Savings");
  await press(page, "Create");
  await enterPasscode(page);
  const words = await readPhrase(page);
  await tapOrClick(page.getByRole("checkbox"));
  await press(page, "Continue");
  await verifyPhrase(page, (position) => words[position - 1] ?? "");
  await see(page, "Account created.");
  await press(page, "Done");

  await see(page, "1,000.00");
  await press(page, "Send");
  await typeInto(page.getByLabel("Recipient's address"), friend);
  await typeInto(page.getByLabel("Amount of KELV"), "1.5");
  await scene.screenshot(page, "form");
  await press(page, "Send");
  await confirm(page);
  await enterPasscode(page);
  await see(page, "Transaction Submitted");
  await scene.screenshot(page, "result");
  await press(page, "Back to home");
  await page.getByRole("button", { name: "Savings, Select Account" }).waitFor();
  network.control.mainChain.mine({ blocks: 3 });
  const paid = network.control.mainChain.payments({ address: friend });
  expectEqual(
    "Payments that arrived",
    paid.filter(({ amount }) => amount === "15000000").length,
    1,
  );
}

journey(
  "a newcomer at a desk pays with nothing but a mouse and a keyboard",
  (scene) => makeFirstPayment(scene, "mouse"),
  { size: { width: 1366, height: 768 } },
);

journey(
  "a newcomer with a phone pays with nothing but a finger",
  (scene) => makeFirstPayment(scene, "touch"),
  { hasTouch: true },
);
