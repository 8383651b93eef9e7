import { planToviOutpointStage, toviRoundTargetCount, type ToviOutpoint } from "./outpointPlan";

const outpoint = (txid: string, index: number, amount: string): ToviOutpoint => ({
  txid,
  index,
  amount,
  serialNumber: `${txid}${index}`,
});

test("the smallest outputs are merged, no matter in which order the node lists them", () => {
  const listed = [
    outpoint("b", 1, "7"),
    outpoint("a", 10, "7"),
    outpoint("a", 2, "7"),
    outpoint("c", 0, "100"),
    outpoint("d", 0, "9"),
    outpoint("e", 0, "90000000000000000000"),
    outpoint("f", 0, "90000000000000000001"),
  ];
  const { rounds, utxosAfter } = planToviOutpointStage(listed);
  expect(rounds.map(({ inputs }) => inputs.map(({ serialNumber }) => serialNumber))).toEqual([
    ["a10", "a2", "b1"],
  ]);
  expect([rounds[0]?.amountSubUnit, utxosAfter]).toEqual(["21", 5]);
  expect(planToviOutpointStage(listed.toReversed()).rounds).toEqual(rounds);
});

test("each transaction of a stage lowers the number of outputs", () => {
  const outpoints = Array.from({ length: 20 }, (_, index) => outpoint("a", index, "1"));
  let count = outpoints.length;
  const targets = planToviOutpointStage(outpoints).rounds.map(
    ({ inputs }) => (count = toviRoundTargetCount(count, inputs.length)),
  );
  expect(targets).toEqual([16, 12, 8, 5]);
});
