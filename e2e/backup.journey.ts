/*
 * Takes the cloud backup screens through a missing folder, wrong passwords, failed requests and
 * deletion. Most journeys unlock a wallet with a saved account, switch to the local network's
 * sample folder and then go to the restore screen, in that order. The helpers only perform the
 * steps, and each journey checks the outcome itself. What was restored is compared with the backup
 * file and the local chain, not just with the messages on the screen.
 */
import type { Page } from "playwright-core";
import { createTestWallet } from "../localnet/testWallet";
import { journey } from "./journey";
import { openAndUnlock, savedAccount } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { enterPasscode, expectEqual, press, see, typeInto, unlock } from "./user";

/**
 * Opens the backups in the sample folder. It has nothing to do with the password that the first
 * restore journey sets for new backups.
 */
const PASSWORD = "cloud-2718";
const AUTO_BACKUP = "norvane-wallet-MAIN_NET-auto.backup";

type Backup = { accounts: { name: string; privacyLevel: string; mnemonic: string[] }[] };

/**
 * Call this after `openAndUnlock`, because choosing the folder starts the app again and the wallet
 * has to be unlocked a second time.
 */
async function openSampleFolder(page: Page) {
  await page.goto("/gallery");
  await page.getByRole("button", { name: "Cloud backup with a sample folder" }).click();
  await passSplash(page);
  await unlock(page);
  await see(page, "This is a sample folder of the local network.");
}

const openRestore = async (page: Page) => {
  await page.getByRole("link", { name: /^Restore from iCloud/ }).click();
  await see(page, "Choose a backup to restore");
};

/**
 * Leave out the password for a backup that isn't protected, since there is then no field to fill.
 * The wallet's passcode is asked for either way. The call doesn't wait for a result, so the caller
 * has to check the message.
 */
async function restore(page: Page, password?: string) {
  if (password !== undefined) {
    await typeInto(page.getByRole("textbox", { name: "Backup password" }), password);
  }
  await press(page, "Restore");
  await enterPasscode(page);
}

const reload = async (page: Page, path: string) => {
  await page.goto(path);
  await passSplash(page);
  await unlock(page);
};

/**
 * Works out the address from the phrase and privacy level in the backup, independently of the
 * wallet, so that a restored account can be checked against it.
 */
const addressOf = async (network: Scene["network"], account: Backup["accounts"][number]) =>
  (
    await createTestWallet(network, {
      mnemonic: account.mnemonic,
      privacyLevel: account.privacyLevel as "pseudonym" | "fullprivacy",
    })
  ).shortAddress;

journey("without a cloud folder, the backup screens say so", async (scene) => {
  const page = await openAndUnlock(scene, [await savedAccount(scene, "Ada")]);
  await reload(page, "/icloudBackup");
  await see(page, /^iCloud isn't available/);
  await scene.screenshot(page, "no-cloud");
  // `count` doesn't wait for anything, so it may only run after the message above has shown that
  // the screen is ready. Earlier, it would find 0 buttons on a page that is still loading.
  expectEqual(
    '"Sync now" buttons',
    await page.getByRole("button", { name: "Sync now" }).count(),
    0,
  );
  await reload(page, "/icloudRestore");
  await see(page, /^iCloud isn't available/);
  await press(page, "Retry");
  await see(page, /^iCloud isn't available/);
});

journey(
  "accounts and contacts can be restored from a cloud backup, and aren't restored twice",
  async (scene) => {
    const { network, screenshot } = scene;
    const page = await openAndUnlock(scene, [await savedAccount(scene, "Ada")]);
    await openSampleFolder(page);
    await screenshot(page, "backup");
    await press(page, "Set backup password");
    await typeInto(
      page.getByRole("textbox", { name: "Backup password", exact: true }),
      "right-2718",
    );
    await typeInto(page.getByRole("textbox", { name: "Confirm backup password" }), "right-2718");
    await screenshot(page, "password");
    await press(page, "Confirm");
    await press(page, "Sync now");
    await see(page, "Couldn't sync to iCloud. Try again.");

    await openRestore(page);
    await screenshot(page, "restore");
    // A wrong password leaves the backup selected, so the next `restore` follows directly. After a
    // successful one, the screen has to be opened again.
    await restore(page, "wrong-2718");
    await see(page, "Incorrect password.");
    await restore(page, PASSWORD);
    // Both lines are in one toast, which soon disappears.
    await page
      .locator("[role=alert], [role=status]")
      .filter({ hasText: 'Restored "Daily".' })
      .filter({ hasText: "Restored 2 address book contacts." })
      .waitFor();
    await openRestore(page);
    await restore(page, PASSWORD);
    await see(page, '"Daily" is already in your wallet.');

    await reload(page, "/");
    // Reads the expected accounts from the backup file itself, so the loop below needs no list of
    // names or addresses of its own.
    const { accounts } = network.control.cloudFolder.open({ name: AUTO_BACKUP }) as Backup;
    await press(page, /^Daily, /);
    for (const account of accounts) {
      const shortAddress = await addressOf(network, account);
      await see(page, account.name);
      // The same four characters may appear in several places, so one visible match or more is
      // enough. Hidden copies don't count.
      const shown = await page.getByText(shortAddress.slice(-4)).filter({ visible: true }).count();
      expectEqual(account.name, shown > 0, true);
    }
    await screenshot(page, "accounts");
    await reload(page, "/send");
    const { shortAddress: recipient } = await createTestWallet(network);
    await typeInto(page.getByLabel("Recipient's address"), recipient);
    await typeInto(page.getByLabel("Amount of KELV"), "1.5");
    for (const step of ["Send", "Continue", "Confirm"]) await press(page, step);
    await enterPasscode(page);
    await see(page, "Transfer Date");
    // Comparing senders proves that the restored account holds a working key: the payment to the
    // new wallet must come from the address that belongs to the first phrase in the backup.
    const payers = network.control.mainChain
      .payments({ address: recipient })
      .map(({ from }) => from);
    const daily = await addressOf(network, accounts[0]!);
    expectEqual("The restored account paid", payers.includes(daily), true);

    // Four consecutive words are enough to recognise the phrase in a log line, even if the line
    // holds only its beginning.
    const phrase = accounts[0]!.mnemonic.slice(0, 4).join(" ");
    expectEqual(
      "The console shows the recovery phrase",
      scene.consoleLines.some((line) => line.includes(phrase)),
      false,
    );
  },
);

journey(
  "an account that failed to restore can be retried; five wrong passwords lock the restore",
  async (scene) => {
    const { network } = scene;
    const page = await openAndUnlock(scene, [await savedAccount(scene, "Ada")]);
    await openSampleFolder(page);
    await openRestore(page);
    network.control.next({ method: "kelvsnp_generateFromMnemonic", status: 500 });
    await restore(page, PASSWORD);
    await see(page, 'Couldn\'t restore "Daily".');
    await restore(page, PASSWORD);
    await see(page, 'Restored "Daily".');

    await openRestore(page);
    for (let attempt = 1; attempt <= 5; attempt += 1) {
      // Attempts 1 to 4 report an incorrect password, and the fifth brings up the lock message
      // instead.
      await restore(page, `wrong ${attempt}`);
      // The previous attempt's message may still be there, so wait until this attempt has ended and cleared the field.
      await page.waitForFunction(
        () => document.querySelector<HTMLInputElement>("[placeholder^=Backup]")?.value === "",
      );
      await see(page, attempt < 5 ? "Incorrect password." : /^Too many attempts/);
    }
    await scene.screenshot(page, "locked");
    // Moves the page's clock on by a minute, after which the lock must be gone, without the test
    // having to wait that long.
    await page.clock.fastForward(60_000);
    await page.getByText(/^Too many attempts/).waitFor({ state: "detached" });
  },
);

journey("deleting a backup on testnet doesn't delete any mainnet backups", async (scene) => {
  const { network } = scene;
  const ada = await savedAccount(scene, "Ada", { networkMode: "TEST_NET_2" });
  const page = await openAndUnlock(scene, [ada], { currentAccountNetworkMode: "TEST_NET_2" });
  await openSampleFolder(page);
  const remove = async () => {
    await press(page, "Delete backup");
    await page.getByRole("dialog").getByRole("button", { name: "Delete backup" }).click();
    await enterPasscode(page);
  };
  // Fails the first deletion only. The second `remove` repeats the whole dialog, including the
  // passcode, and has to succeed.
  network.control.next({ method: "DELETE", path: "/net/cloud/", status: 503 });
  await remove();
  await see(page, "Couldn't remove the backup from iCloud. Try again.");
  await remove();
  await see(page, /^Sync is off/);
  // Counted in the folder itself, because the screen can't show whether a file of another network
  // has disappeared too.
  expectEqual("Backup files", network.control.cloudFolder.list().length, 3);

  await openRestore(page);
  await see(page, /isn't password-protected/);
  await restore(page);
  await see(page, 'Restored "First".');
});
