/*
 * Checks which gas data from a relay is accepted, and how the price that an approval offers
 * follows from it. The table overrides single fields of a valid sample and picks the second at
 * which the answer is dated, so a row fails for one reason. The chain IDs in the store are what
 * the sample's chain ID is compared with.
 */
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { calculateBscApprovalGasPrice, validateGaslessRPCInfo } from "./gasData";

beforeEach(() =>
  useServerConfigStore.setState({
    serverConfig: { chainId: { MAIN_NET: { ethereum: 1, "bnb-smart-chain": 56 } } },
  }),
);

/**
 * The block and the query share one second, so an answer dated 1000 makes both ages zero. A null
 * fee is valid, unlike a missing one.
 */
const info = {
  chain: "bsc",
  chain_id: 56,
  block_hash: `0x${"aB".repeat(32)}`,
  block_number: 1,
  block_timestamp: 1000,
  block_gas_limit: 1,
  queried_at: 1000,
  gas_price: "100",
  base_fee_per_gas: null,
  max_priority_fee_per_gas: "1",
};
const dateAt = (seconds: number) => new Date(seconds * 1000).toUTCString();

// The rows sit on the limits: 995 − 1000 gives −5000 ms, which still passes, and 1030 − 1000 gives
// 30,000 ms, which no longer does.
test.each([
  ["is accepted if it's fresh", {}, 1000, "taken"],
  [
    "is accepted if the relay's clock is slightly behind the block's",
    { queried_at: 995 },
    995,
    "taken",
  ],
  [
    "is rejected if its block is half a minute old",
    { queried_at: 1030 },
    1030,
    "RELAYER_UNAVAILABLE",
  ],
  ["is rejected if it took half a minute to arrive", {}, 1030, "RELAYER_UNAVAILABLE"],
  [
    "is rejected if the base fee is missing",
    { base_fee_per_gas: undefined },
    1000,
    "RELAYER_UNAVAILABLE",
  ],
  ["is rejected if the gas price is zero", { gas_price: "0" }, 1000, "RELAYER_UNAVAILABLE"],
  ["is rejected if it's for another chain", { chain: "ethereum" }, 1000, "UNSUPPORTED_CHAIN"],
  ["is rejected if it's for another network", { chain_id: 97 }, 1000, "UNSUPPORTED_CHAIN"],
])("gas data %s", (_, change, answeredAt, outcome) => {
  const read = () =>
    validateGaslessRPCInfo({ ...info, ...change }, dateAt(answeredAt), "bsc", "MAIN_NET");
  if (outcome === "taken") expect(read()).toEqual({ ...info, ...change });
  else expect(read).toThrow(outcome);
});

test("an approval offers 20% more than the highest of the relay's price, the node's price, and the hint", () => {
  const price = (relay: string, node = 0n, hint?: string) =>
    calculateBscApprovalGasPrice({ gas_price: relay }, node, hint);
  // Fractions round up: 101 gives 121.2, so 122.
  expect([price("100"), price("101"), price("1", 10n, "5"), price("1", 1n, "50")]).toEqual([
    120n,
    122n,
    12n,
    60n,
  ]);
  expect(() => price("1", 0n, "-5")).toThrow("RELAYER_UNAVAILABLE");
});
