// Signing and saving a transfer for the transfer relay, including the approval that the relay pays for. The user has
// pressed "Confirm" and is waiting.
import { startLocalNetwork } from "../../localnet/network";
import { pageScript } from "../pageScript";
import { type Bench, median } from "./measurement";

/**
 * Each round has its own page and its own transfer, so a round costs much more than the time it
 * measures.
 */
const ROUNDS = 7;

/**
 * The configuration and the transfer are prepared before the clock starts. The time ends when the
 * phase "submitting" is reported, not when the transfer is complete. A failure before that rejects
 * the promise and ends the benchmark, while one after it changes nothing, as a promise settles
 * only once. `sender` is put on `window` so that the benchmark can pay that address first.
 */
const SEND_SCRIPT = `
  import { getConfiguration } from "./src/base/config/serverConfigClient";
  import { useServerConfigStore } from "./src/base/config/useServerConfigStore";
  import { executeTransferGasless } from "./src/otherassets/relays/transfer/executeTransferGasless";
  import { gaslessTransfer, sender } from "./tools/test/gaslessTransfer";
  window.sender = sender;
  window.timeToSend = async () => {
    const document = await getConfiguration({ networkMode: "MAIN_NET", usePreviewData: false });
    useServerConfigStore.getState().setServerConfig(document);
    const transfer = await gaslessTransfer();
    const start = performance.now();
    return new Promise((resolve, reject) => {
      const onPhase = (phase) => phase === "submitting" && resolve(performance.now() - start);
      executeTransferGasless({ ...transfer, onPhase }).catch(reject);
    });
  };`;

export const bench: Bench = async ({ browser }) => {
  // Built once, outside the loop, as all rounds run the same script.
  const content = await pageScript(SEND_SCRIPT);
  const network = await startLocalNetwork();
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // What's measured is a first transfer, so no round may build on the one before it.
    network.control.reset();
    network.control.evmNodes.change({ welcomeCoins: false });
    // `browser.newPage` also creates a new browser context, so storage and cache start empty in
    // each round. Closing the page closes that context.
    const page = await browser.newPage();
    await page.goto(`${network.origin}/net/app-data/ads/data.json`);
    await page.addScriptTag({ content });
    const to = await page.evaluate<string>("sender");
    // The tokens have to arrive before `timeToSend` runs, and the address to pay is known only
    // once the script is in the page.
    await network.control.evmNodes.pay({ to, amount: "9000000", token: "USDT" });
    times.push(await page.evaluate("timeToSend()"));
    await page.close();
  }
  await network.close();
  const name = "The first transfer through the relay, until it's sent";
  return [{ name, value: `${median(times).toFixed(0)} ms`, goal: "below 300 ms" }];
};
