import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";

const LONG_PRESS_MS = 700;

const openWithAccounts = async (scene: Scene, names: string[]) =>
  openWith(scene, {
    "user-storage": userStorage(await Promise.all(names.map((name) => savedAccount(scene, name)))),
  });

const chip = (page: Page, name: string) =>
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

journey("accounts are switched and put in order", async (scene) => {
  const page = await openWithAccounts(scene, ["Ada", "Bo", "Cy"]);
  await chip(page, "Ada").waitFor();
  await scene.look(page, "home");
  await chip(page, "Ada").click();
  await scene.look(page, "accounts");

  const bottomRow = await page.getByRole("button", { name: /^Cy, KELV/ }).boundingBox();
  await page.getByRole("button", { name: /^Ada, KELV/ }).hover();
  await page.mouse.down();
  await page.waitForTimeout(LONG_PRESS_MS);
  await page.mouse.move(100, (bottomRow?.y ?? 0) + 40, { steps: 5 });
  await page.mouse.up();
  await expectRows(page, "Bo Cy Ada");
  await page.getByRole("button", { name: /^Cy, KELV/ }).focus();
  await page.keyboard.press("Alt+ArrowUp");
  await expectRows(page, "Cy Bo Ada");

  await page.getByRole("button", { name: /^Bo, KELV/ }).click();
  await chip(page, "Bo").click();
  await expectRows(page, "Cy Bo Ada");
  await page.reload();
  await passSplash(page);
  await chip(page, "Bo").click();
  await expectRows(page, "Cy Bo Ada");
});

journey("the back button and Escape take one step back, and a reload none", async (scene) => {
  const page = await openWithAccounts(scene, ["Ada"]);
  const settings = page.getByRole("button", { name: "Settings" });
  await chip(page, "Ada").click();
  await page.getByRole("dialog").waitFor();
  await page.goBack();
  await page.getByRole("dialog").waitFor({ state: "detached" });

  await settings.click();
  await page.getByRole("button", { name: "App Logs" }).click();
  await page.waitForURL("**/appLogs");
  await page.reload();
  await passSplash(page);
  await page.getByRole("heading", { name: "App Logs" }).waitFor();
  await page.goBack();
  await chip(page, "Ada").waitFor();

  await settings.click();
  await page.waitForURL("**/settingsPage/norvane");
  await page.keyboard.press("Escape");
  await chip(page, "Ada").waitFor();
  await page.goBack();
  await page.waitForURL("**/beside-the-app");
});
