/*
 * Checks that when a replacement conflicts with both a transaction and its child, dropping them
 * leaves unrelated entries in the address's history.
 */
import { createState } from "../state";
import { bitcoinRules } from "./bitcoinRules";
import { createUtxoLedger } from "./ledger";

const ada = "ada";

/** In this test, transactions are JSON. Each pays a single output to Ada. */
const rules = {
  ...bitcoinRules("main", () => 1),
  read(hex: string) {
    const { txid, value, spends } = JSON.parse(hex) as Record<"txid" | "value" | "spends", string>;
    const inputs = spends.split(" ").map((outpoint) => {
      const [from = "", vout] = outpoint.split(":");
      return { txid: from, vout: Number(vout) };
    });
    return { txid, hex, size: 1, inputs, outputs: [{ value: BigInt(value), script: ada }] };
  },
  scriptOf: (address: string) => address,
  check: () => undefined,
};

test("replacing a transaction and the one that spends its output removes nothing else from the history", () => {
  const ledger = createUtxoLedger(rules, createState(undefined).journal);
  const send = (txid: string, value: string, spends: string) =>
    ledger.send(JSON.stringify({ txid, value, spends }));

  const coins = ledger.give({ to: ada, amounts: ["1000", "1000"] });
  send("parent", "990", `${coins}:0`);
  // Parent and child each pay a fee of 10: 1000 − 990, and 990 + 1000 − 1980.
  send("child", "1980", `parent:0 ${coins}:1`);
  const gift = ledger.give({ to: ada, amounts: ["5"] });
  // Its fee of 100 exceeds the required 10 + 10 + 1. It conflicts with both directly, so the child
  // is dropped along with the parent and then reached a second time, which must not remove the
  // gift.
  send("replacement", "1900", `${coins}:0 ${coins}:1`);
  const txids = ledger.activityOf(ada)!.transactions.map(({ txid }) => txid);
  expect(txids).toEqual(["replacement", gift, coins]);
});
