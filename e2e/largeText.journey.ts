import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import { expectEqual, press, see, typeInto } from "./user";

journey(
  "with text at twice the size, amounts fit their fields and an error leaves the button in view",
  async (scene) => {
    const { screenshot } = scene;
    const ada = await savedAccount(scene, "Ada");
    const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });
    await press(page, "Buy/Swap");
    await see(page, "Balance: 1,000 USDT");
    const field = (name: string) => page.getByRole("textbox", { name });
    await typeInto(field("You pay"), "864.25");
    await field("You receive").and(page.locator("[value]:not([value=''])")).waitFor();
    await screenshot(page, "trade");
    for (const name of ["You pay", "You receive"]) {
      const hidden = await field(name).evaluate((it) => it.scrollWidth - it.clientWidth);
      expectEqual(`Pixels cut off in "${name}"`, hidden, 0);
    }

    await page.goto("/tradeAndEarn");
    await see(page, "Token Balances");
    await press(page, "Earn");
    await page.getByRole("button", { name: "Add Liquidity" }).first().click();
    const sheet = page.getByRole("dialog");
    await typeInto(sheet.getByRole("textbox"), "100");
    await page.route("**/net/main/vexa", (route) => route.fulfill({ status: 503 }));
    const confirm = sheet.getByRole("button", { name: "Confirm" });
    await confirm.click();
    await see(page, /Your network may be unstable/);
    await screenshot(page, "lending");
    const { y, height } = (await confirm.boundingBox())!;
    expectEqual("The button is in view", y + height < page.viewportSize()!.height, true);
  },
  { size: { width: 320, height: 568 }, textScale: 2 },
);
