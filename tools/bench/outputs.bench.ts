// Planning to merge as many outputs as the wallet can list. This runs while the user does something else, so it must
// not delay a press. It's pure computation, so Node.js can run it, on the same engine as Chromium.
import { planToviOutpointStage } from "../../src/chain/utxo/merge/outpointPlan";
import { type Bench, median } from "./measurement";

const OUTPUTS = 20_000;
const ROUNDS = 21;

export const bench: Bench = async () => {
  const outpoints = Array.from({ length: OUTPUTS }, (_, index) => ({
    txid: ((index * 7919) % OUTPUTS).toString(16).padStart(64, "0"),
    index: index % 3,
    amount: String(1000 + ((index * 104_729) % 5000)),
    serialNumber: String(index),
  }));
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    planToviOutpointStage(outpoints);
    return performance.now() - start;
  });
  const name = `Planning to merge ${OUTPUTS} outputs`;
  return [{ name, value: `${median(times).toFixed(1)} ms`, goal: "below 100 ms" }];
};
