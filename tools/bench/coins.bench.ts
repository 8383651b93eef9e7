// Selecting the outputs for a Bitcoin transfer while the user types the amount, which must not delay the next key
// press. It's pure computation, so Node.js can run it, on the same engine as Chromium.
import { selectBitcoinCoins } from "../../src/otherassets/chains/bitcoin/bitcoinCoins";
import { type Bench, median } from "./measurement";

const OUTPUTS = 10_000;
const ROUNDS = 21;

export const bench: Bench = async () => {
  const utxos = Array.from({ length: OUTPUTS }, (_, index) => ({
    txid: ((index * 7919) % OUTPUTS).toString(16).padStart(64, "0"),
    vout: index % 3,
    value: BigInt(1000 + ((index * 104_729) % 5000)),
    confirmed: index % 50 !== 0,
  }));
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    selectBitcoinCoins({ utxos, amount: 700_000n, feeRate: 2, recipientType: "p2wpkh" });
    return performance.now() - start;
  });
  const name = `Selecting the outputs for a Bitcoin transfer among ${OUTPUTS}`;
  return [{ name, value: `${median(times).toFixed(1)} ms`, goal: "at most 50 ms" }];
};
