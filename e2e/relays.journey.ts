import { pageScript } from "../tools/pageScript";
import { journey } from "./journey";
import { deviceWith, savedAccount, userStorage } from "./savedState";
import { passSplash } from "./scene";
import { press, see } from "./user";

/** Sends as the app does, and is closed as soon as the relay has the transfer. */
const SCRIPT = `
  import { getConfiguration } from "./src/base/config/serverConfigClient";
  import { useServerConfigStore } from "./src/base/config/useServerConfigStore";
  import { storage } from "./src/base/storage/storage";
  import { useTransferGaslessFlowStore } from "./src/otherassets/relays/jobs/useTransferGaslessFlowStore";
  import { executeTransferGasless } from "./src/otherassets/relays/transfer/executeTransferGasless";
  import { readGaslessSubmission } from "./src/otherassets/relays/saved/submissionStore";
  import { transferSubmissionKey } from "./src/otherassets/relays/saved/transferKey";
  import { friend, gaslessTransfer, sender } from "./tools/test/gaslessTransfer";
  window.sender = sender;
  window.send = async (account) => {
    const document = await getConfiguration({ networkMode: "MAIN_NET", usePreviewData: false });
    useServerConfigStore.getState().setServerConfig(document);
    const transfer = await gaslessTransfer();
    const transferId = await new Promise((resolve, reject) => {
      executeTransferGasless({ ...transfer, onSubmitted: resolve }).catch(reject);
    });
    const { persist, getState } = useTransferGaslessFlowStore;
    await persist.whenLoaded();
    getState().setActive(account, {
      networkMode: "MAIN_NET",
      network: "ethereum",
      assetSymbol: "USDT",
      amount: "2",
      fromAddress: sender,
      toAddress: friend,
      estimatedFee: "0.5 USDT",
      createdAt: Date.now(),
      transferId,
    });
    await persist.flush();
  };
  window.leftovers = async () => [
    await readGaslessSubmission(transferSubmissionKey("MAIN_NET", "ethereum", sender)),
    JSON.parse(await storage.getItem("transfer-gasless-flow")).state.activeByAccount,
  ];`;

journey("a transfer at the relay is followed past a new name and a restart", async (scene) => {
  const { network, look } = scene;
  const { transferRelay, evmNodes } = network.control;
  evmNodes.change({ welcomeCoins: false });
  const content = await pageScript(SCRIPT);
  const account = await savedAccount(scene, "Ada");
  const firstSaved: Record<string, string> = { "user-storage": userStorage([account]) };
  let name = "Ada";
  const ends = [
    ["FAILED", "The USDT-fee transfer failed. Try again"],
    ["EXPIRED", "This transfer request expired. Try again"],
    ["CONFIRMED", "Transaction Submitted"],
  ] as const;
  for (const [status, text] of ends) {
    const isFirst = status === "FAILED";
    const page = await deviceWith(scene, isFirst ? firstSaved : {});
    await page.addScriptTag({ content });
    if (isFirst) {
      const to = await page.evaluate<string>("sender");
      await evmNodes.pay({ to, amount: "9000000", token: "USDT" });
    }
    transferRelay.hold({ status: "APPROVAL_RESERVED" });
    if (status !== "CONFIRMED") transferRelay.endNext({ status });
    await page.evaluate(`send(${JSON.stringify(name)})`);

    await page.goto("/accountDetails");
    await passSplash(page);
    name += "x";
    await page.getByRole("textbox", { name: "Account Name" }).fill(name);
    await press(page, "Save");
    await see(page, "Save changes successfully");
    // Until the name is on the device.
    await page.waitForTimeout(2000);
    await page.reload();
    await passSplash(page);
    // A notice stays for a moment only: it is waited for before it can come.
    const notice = see(page, text);
    transferRelay.hold();
    while (transferRelay.admitted().at(-1)?.status !== status) await page.waitForTimeout(100);
    await page.clock.fastForward(30_000);
    await notice;
    await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 500);
    await look(page, status.toLowerCase());
    await page.clock.resume();
    await page.close();
    const after = await deviceWith(scene, {});
    await after.addScriptTag({ content });
    const left = JSON.stringify(await after.evaluate("leftovers()"));
    if (left !== "[null,{}]") throw new Error(`Something is left of the transfer: ${left}`);
    await after.close();
  }
  const paid = await transferRelay.paid();
  if (paid.length !== 1) throw new Error(`${paid.length} transfers were paid.`);
});
