/*
 * Walks one new user through the mining tab, from signing up with an e-mailed code to payouts,
 * firmware updates and a pool outage. The journey plays both sides: it presses what the user
 * would, and between those steps it makes the simulated pool, chain and firmware publisher act.
 * Later steps use what earlier ones left behind, such as the account, the profile and the switch
 * for automatic updates, so their order matters.
 */
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import { passSplash } from "./scene";
import { press, see, typeInto } from "./user";

journey(
  "a newcomer registers with the mining pool, creates a profile, and sees its payouts",
  async (scene) => {
    const account = await savedAccount(scene, "Ada");
    const page = await openWithStorage(scene, { "user-storage": userStorage([account]) });
    const { miningPool, minerFirmware, mainChain, calls, next } = scene.network.control;
    mainChain.change({ network: "main", blockSeconds: 86_400 });
    const openTab = () => page.getByRole("tab", { name: "Mining Pools" }).click();
    await openTab();
    await see(page, "Register or log in to SARN METAL");
    await scene.screenshot(page, "landing");

    await press(page, "Create Account");
    // Names match as substrings by default, so without exact, Password would also find Confirm
    // Password.
    const field = (name: string) => page.getByRole("textbox", { name, exact: true });
    await typeInto(field("Email Address"), "ada@example.com");
    await press(page, "Get Code");
    await see(page, /Resend in/);
    // Waiting for the resend countdown first gives the mail time to arrive. Without a mail, [0]
    // would be undefined and the journey would fail here.
    const code = /\d{6}/.exec(scene.network.control.mail.read({ to: "ada@example.com" })[0]!.text)!;
    await typeInto(field("Verification Code"), code[0]);
    await typeInto(field("Password"), "miner_2026");
    await typeInto(field("Confirm Password"), "miner_2027");
    await press(page, "Register");
    await see(page, "Passwords do not match.");
    await scene.screenshot(page, "register");
    // Only this field is filled in again, so the failed attempt must have kept the others.
    await typeInto(field("Confirm Password"), "miner_2026");
    await press(page, "Register");
    await see(page, "No Profiles Found");
    await scene.screenshot(page, "empty");

    await press(page, "Create Profile");
    await typeInto(field("Tag (Name)"), "Rig-01");
    await page.getByRole("button", { name: /^Norvane Wallet Address/ }).click();
    await scene.screenshot(page, "wallets");
    await page.getByRole("radio", { name: /^Ada/ }).click();
    await scene.screenshot(page, "form");
    await press(page, "Create Profile");
    await see(page, "Current Balance");
    const username = scene.network.control.miningPool.usernames()[0]!;
    miningPool.past({ username, ranges: 45, payouts: 25 });
    const { txid = "" } = miningPool.payNow({ username });
    await page.getByRole("switch", { name: "Automatic updates" }).click();
    await page.getByRole("switch", { name: "Automatic updates", checked: true }).waitFor();
    // Automatic updates are already on at this point, so the app must request this version by
    // itself. The requests are counted near the end.
    minerFirmware.publish({ version: "1.5.0" });
    // Scroll to the top of the list, then pull to refresh.
    await page.mouse.move(200, 400);
    await page.mouse.wheel(0, -5000);
    await page.waitForTimeout(500);
    await page.mouse.move(200, 300);
    await page.mouse.down();
    // The ten steps send moves between the start and the end, so the drag of 220 pixels looks like
    // a pull rather than a jump.
    await page.mouse.move(200, 520, { steps: 10 });
    await page.mouse.up();
    await page.getByTestId("refresh-success").waitFor();
    await see(page, "1.5.0");
    await scene.screenshot(page, "dashboard");
    await page.mouse.move(200, 400);
    await page.mouse.wheel(0, 1000);
    // The first eight characters of the transaction's id are enough to find the payout made above.
    await see(page, new RegExp(txid.slice(0, 8)));
    await scene.screenshot(page, "payouts");
    await page.mouse.wheel(0, -5000);

    await press(page, "Setup Guidance");
    await see(page, "stratum.torvik.localhost");
    await scene.screenshot(page, "guide");
    await page.goBack();
    await press(page, "Active Workers");
    await see(page, "LOW HASHRATE");
    await scene.screenshot(page, "workers");
    await page.goBack();
    await press(page, "View more");
    await see(page, /Share/);
    await scene.screenshot(page, "history");
    await page.goBack();
    await page.getByRole("button", { name: /^Rig-01/ }).click();
    await see(page, "+ Create new profile");
    await scene.screenshot(page, "switcher");
    await page.keyboard.press("Escape");

    // While the pool is down, the tab shows an error. It must not say that the user has no profiles.
    next({ path: "/api/mining-account", status: 503, times: 2 });
    await page.reload();
    await passSplash(page);
    await openTab();
    // Two requests get a 503. These two seconds let the app use them up by trying again itself, so
    // that the request from Retry succeeds.
    await page.clock.runFor(2000);
    await see(page, "Something went wrong. Please try again.");
    await scene.screenshot(page, "down");
    await press(page, "Retry");
    await see(page, "Current Balance");
    // One request turned automatic updates on. The app sends exactly one more, for the new version.
    const countFirmwareUpdates = () =>
      calls({ method: "POST", path: "/api/firmware-users" }).length;
    while (countFirmwareUpdates() < 2) await page.waitForTimeout(50);
    // Two requests are expected, but a third could still follow. Letting more time pass before the
    // exact count catches it.
    await page.clock.runFor(2000);
    if (countFirmwareUpdates() !== 2)
      throw new Error("The app requested the firmware update more than once.");
    // Register was pressed twice, yet one code must have served both attempts.
    if (calls({ path: "registration-code" }).length !== 1)
      throw new Error("The app didn't request exactly one registration code.");

    await page.getByRole("tab", { name: "Norvane", exact: true }).click();
    mainChain.mine({ blocks: 1 });
    await scene.screenshot(page, "wallet");
  },
);
