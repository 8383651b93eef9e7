import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWithStorage, savedAccount, waitForWallets, userStorage } from "./savedState";
import { passSplash, pauseClock, PHONE, type Scene } from "./scene";
import { expectEqual, press, see } from "./user";

const openWithAccounts = async (scene: Scene, names: string[]) =>
  openWithStorage(scene, {
    "user-storage": userStorage(await Promise.all(names.map((name) => savedAccount(scene, name)))),
  });

const accountButton = (page: Page, name: string) =>
  page.getByRole("button", { name: `${name}, Select Account` });

const expectRows = async (page: Page, wanted: string) => {
  await page.waitForFunction(
    (text) =>
      [...document.querySelectorAll("[role=dialog] [aria-label*='KELV/Tovi']")]
        .map((row) => row.getAttribute("aria-label")?.split(",")[0])
        .join(" ") === text,
    wanted,
  );
};

const row = (page: Page, name: string) =>
  page.getByRole("button", { name: new RegExp(`^${name}, KELV`) });

/** Picks up an account's row with a long press, and drags it to this height on the screen. */
async function dragAccount(page: Page, name: string, to: number) {
  // Wait until the sheet has risen.
  await page.clock.runFor(1500);
  await row(page, name).hover();
  await page.mouse.down();
  // A row that has been picked up is wider than the window.
  await page.waitForFunction(
    (label) => Number(document.querySelector(label)?.getBoundingClientRect().width) > innerWidth,
    `[aria-label^="${name}, KELV"]`,
  );
  await page.mouse.move(100, to, { steps: 5 });
}

journey("accounts can be switched and reordered", async (scene) => {
  const page = await openWithAccounts(scene, ["Ada", "Bo", "Cy"]);
  await accountButton(page, "Ada").waitFor();
  await scene.screenshot(page, "home");
  await accountButton(page, "Ada").click();
  await scene.screenshot(page, "accounts");

  // Until the sheet has risen, its rows are below the window, where the mouse can't reach them.
  await page.clock.runFor(1500);
  await dragAccount(page, "Ada", ((await row(page, "Cy").boundingBox())?.y ?? 0) + 40);
  await page.mouse.up();
  await expectRows(page, "Bo Cy Ada");
  await row(page, "Cy").focus();
  await page.keyboard.press("Alt+ArrowUp");
  await expectRows(page, "Cy Bo Ada");

  await row(page, "Bo").click();
  await accountButton(page, "Bo").click();
  await expectRows(page, "Cy Bo Ada");
  await page.reload();
  await passSplash(page);
  await accountButton(page, "Bo").click();
  await expectRows(page, "Cy Bo Ada");
});

journey("a long list of accounts scrolls while one of them is being dragged", async (scene) => {
  const page = await openWithAccounts(scene, ["Ada", "Bo", "Cy", "Di", "Ed", "Flo", "Gus"]);
  await accountButton(page, "Ada").click();
  await dragAccount(page, "Ada", PHONE.height - 5);
  // Wait until the last row has come into view and moved up to make room.
  await page.waitForFunction(
    () =>
      Number(document.querySelector("[aria-label^=Gus]")?.getBoundingClientRect().bottom) <
      innerHeight - 100,
  );
  await page.mouse.up();
  await expectRows(page, "Bo Cy Di Ed Flo Gus Ada");
});

journey(
  "the back button and Escape go back one step, and a reload stays on the same screen",
  async (scene) => {
    const page = await openWithAccounts(scene, ["Ada"]);
    const settings = page.getByRole("button", { name: "Settings" });
    await accountButton(page, "Ada").click();
    await page.getByRole("dialog").waitFor();
    await page.goBack();
    await page.getByRole("dialog").waitFor({ state: "detached" });

    await settings.click();
    // The new screen's title gets the focus, so that keyboard and screen reader users continue from there.
    await page.locator("[role=heading]:focus", { hasText: "Settings" }).waitFor();
    await page.getByRole("button", { name: "App Logs" }).click();
    await page.waitForURL("**/appLogs");
    await page.reload();
    await passSplash(page);
    await page.getByRole("heading", { name: "App Logs" }).waitFor();
    await page.goBack();
    await accountButton(page, "Ada").waitFor();

    // The second click of a double click lands on the next screen, and must not open the transaction under the pointer.
    await page.getByRole("button", { name: /^KELV/ }).dblclick();
    await page.getByRole("heading", { name: "KELV", exact: true }).waitFor();
    await page.goBack();

    await settings.click();
    await page.waitForURL("**/settingsPage/norvane");
    await page.keyboard.press("Escape");
    await accountButton(page, "Ada").waitFor();
    await page.goBack();
    await page.waitForURL("**/beside-the-app");
  },
);

journey("a tab opens even if the other tabs appear while it's being pressed", async (scene) => {
  let isServed = false;
  await scene.context.route("**/ads/data.json", (route) =>
    isServed ? route.continue() : route.abort(),
  );
  const page = await openWithAccounts(scene, ["Ada"]);
  const tab = page.getByRole("tab", { name: "Other Assets" });
  const { x, y, width, height } = (await tab.boundingBox())!;
  await page.mouse.move(x + width / 2, y + height / 2);
  // With the clock paused, this is a short press, however slow the machine is.
  await pauseClock(page);
  await page.mouse.down();
  isServed = true;
  const answer = page.waitForResponse("**/ads/data.json");
  await page.evaluate(() => window.dispatchEvent(new Event("online")));
  await (await answer).finished();
  await page.waitForTimeout(300);
  await page.mouse.up();
  await page.clock.resume();
  await page.getByRole("tab", { name: "Mining Pools" }).waitFor();
  await page.getByRole("tab", { name: "Other Assets", selected: true }).waitFor();
});

journey(
  "what was still opening when the user left a screen is fully open or gone when they return",
  async (scene) => {
    await scene.context.addInitScript(() => {
      // Pages without a secure origin have no access to cameras.
      if (!navigator.mediaDevices) return;
      // There's no camera, but the browser takes a while to notice.
      navigator.mediaDevices.getUserMedia = () =>
        new Promise((_, reject) => {
          setTimeout(() => reject(new DOMException("", "NotFoundError")), 900);
        });
    });
    const page = await openWithAccounts(scene, ["Ada"]);
    await press(page, "Settings");
    await press(page, "About");
    await page.goBack();
    await pauseClock(page);
    await press(page, "(W)KELV");
    await press(page, "About");
    await page.clock.runFor(2000);
    await page.clock.resume();
    await page.goBack();
    // If the scanner covered the settings, this would time out.
    await press(page, "About");
    await page.goBack();

    /** Opens a layer, but follows a payment link while the layer is still fading or sliding in. */
    const openAndLeave = async (button: string) => {
      await page.getByRole("button", { name: button }).waitFor();
      await pauseClock(page);
      await press(page, button);
      await page.getByRole("dialog").waitFor({ state: "attached" });
      await page.clock.runFor(80);
      const { link } = scene.network.control.merchant.order({ currency: "KELV", amount: "1" });
      await page.evaluate((text) => {
        location.hash = `link=${encodeURIComponent(text)}`;
      }, link);
      await page.clock.resume();
      await see(page, "Confirm Payment");
      await page.goBack();
    };
    await openAndLeave("Delete Account");
    await page.waitForFunction(() => {
      const content = document.querySelector("[role=dialog] > *");
      return content && getComputedStyle(content).opacity === "1";
    });
    await press(page, "Cancel");
    await page.goBack();
    await page.getByRole("tab", { name: "Other Assets" }).click();
    await press(page, "Send");
    await openAndLeave("Select Asset...");
    await page.waitForFunction(() => {
      const firstRow = document.querySelector("[role=dialog] [aria-label='ETH Ethereum']");
      return firstRow && firstRow.getBoundingClientRect().top < 0.6 * innerHeight;
    });
    await press(page, "ETH Ethereum");
    await see(page, "ETH · Ethereum");
  },
);

/**
 * Records which of these strings the page shows from now on, however briefly. The returned function stops recording and
 * returns them.
 */
async function watchTexts(page: Page, texts: RegExp[]) {
  const watcher = await page.evaluateHandle(
    (sources) => {
      const wanted = sources.map((source) => new RegExp(source, "m"));
      const found = new Set<string>();
      const { port1, port2 } = new MessageChannel();
      // The browser may paint between any two tasks.
      port1.addEventListener("message", () => {
        const shown = document.getElementById("root")?.innerText ?? "";
        for (const { source } of wanted.filter((text) => text.test(shown))) found.add(source);
        port2.postMessage("next");
      });
      port1.start();
      port2.postMessage("first");
      return { found, port1 };
    },
    texts.map(({ source }) => source),
  );
  return () =>
    watcher.evaluate(({ found, port1 }) => {
      port1.close();
      return [...found];
    });
}

journey(
  "a tab that is reopened never shows hidden amounts or another account's data",
  async (scene) => {
    const page = await openWithAccounts(scene, ["Bo", "Ada"]);
    // An account can be selected on the layer-2 chain only once it has a wallet there.
    await waitForWallets(page, "Bo");
    await accountButton(page, "Bo").click();
    await row(page, "Ada").click();
    await waitForWallets(page, "Ada");
    const open = (name: string) => page.getByRole("tab", { name }).click();
    const amount = /[+-]\d|≈ \$\d/;
    const [ada, bo] = [/^Ada$/m, /^Bo$/m];
    const returnHome = async (homeText: string) => {
      const found = await watchTexts(page, [ada, bo, amount]);
      await open("Norvane");
      await see(page, homeText);
      await see(page, "Register New NVT");
      return found();
    };
    await see(page, /^≈ \$\d/);
    await open("Vexa");
    await see(page, "Dashboard");
    expectEqual("Texts shown while the tab reopens", await returnHome("Ada"), [
      ada.source,
      amount.source,
    ]);

    await open("Vexa");
    await see(page, "Dashboard");
    await page.getByRole("switch", { name: "Hide balance" }).filter({ visible: true }).click();
    expectEqual(
      "Texts shown while the tab reopens with hidden amounts",
      await returnHome("$****"),
      [ada.source],
    );

    await open("Vexa");
    await press(page, "Ada, Select Account");
    await page.getByRole("dialog").getByRole("button", { name: /^Bo/ }).click();
    await accountButton(page, "Bo").waitFor();
    await page.getByRole("dialog").waitFor({ state: "detached" });
    expectEqual(
      "Texts shown while the tab reopens with another account",
      await returnHome("$****"),
      [bo.source],
    );
  },
);
