// Most cases change one detail of a valid deposit: in the relay's instructions, the order, or the paying wallet.
import { encodeFunctionData, parseAbi, zeroAddress } from "viem";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { ServerConfig } from "@/base/config/serverConfig";
import type { ThorchainCustomerDeposit } from "../relay/thorchainClient";
import type { ThorchainOrder } from "../relay/thorchainOrder";
import { checkDeposit, type Instruction } from "./checkDeposit";
import { depositAdapterOf } from "./depositAdapter";

const NOW = Date.parse("2026-05-01T12:00:00Z");
/**
 * In seconds, while `NOW` is in milliseconds: 900 seconds is 15 minutes after the mocked time.
 */
const EXPIRY = NOW / 1000 + 900;
const LEG = `0x${"ab".repeat(20)}`;
/**
 * The router, in mixed case. The payload has it in lower case and the decoded fields don't, so the
 * valid Ethereum deposit also shows that case is ignored.
 */
const EVM = `0x${"Cd".repeat(20)}`;
const TOKEN = `0x${"cd".repeat(20)}`;
const VAULT = `0x${"11".repeat(20)}`;
/**
 * Contains the same address and limit of 25 as the decoded fields and the order's terms, so
 * changing one of them alone creates a mismatch.
 */
const MEMO = `=:ETH.USDC:${LEG}:25`;
const BITCOIN = "bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4";
const TRON = ["TJRabPrwbZy45sbavfcjinPJC18kjpRTv8", "TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t"];
const SOLANA = [
  "So11111111111111111111111111111111111111112",
  "Vote111111111111111111111111111111111111111",
];

const ROUTER_CALL = parseAbi([
  "function depositWithExpiry(address vault, address asset, uint256 amount, string memo, uint256 expiration) payable",
]);
/**
 * The defaults agree with the payload in `check`: 5n against the value "5", and the same memo and
 * expiry.
 */
const callOf = (asset: string, amount = 5n, memo = MEMO) =>
  encodeFunctionData({
    abi: ROUTER_CALL,
    args: [VAULT as "0x0", asset as "0x0", amount, memo, BigInt(EXPIRY)],
  });

type Change = {
  payload?: ThorchainCustomerDeposit;
  order?: Partial<ThorchainOrder>;
  signer?: string;
};

/**
 * Builds a valid deposit, applies the change, and runs `checkDeposit` with the chain's real
 * adapter rules. Without a change, the deposit must pass.
 */
async function check(chain: string, [payer, vault]: readonly string[], change: Change = {}) {
  const isEvm = chain === "ethereum";
  const decoded = {
    vault,
    amount: "5",
    asset: "THE.COIN",
    memo: MEMO,
    destination_deposit_address: LEG,
    limit_1e8: "25",
    ...(isEvm && { router: EVM, asset: "0x0" }),
  };
  // The decoded fields are merged separately, so a change to one keeps the others. `expires_at` is
  // 999 ms later than the payload's expiry in whole seconds, so the valid case also covers a
  // difference of less than a second.
  const instruction: Instruction = {
    networkMode: "MAIN_NET",
    signer: change.signer ?? payer!,
    payload: {
      chain,
      to: isEvm ? EVM.toLowerCase() : vault,
      value: "5",
      memo: MEMO,
      deposit_expiry: EXPIRY,
      ...(isEvm && { data: callOf(zeroAddress), chain_id: 1, gas: "100000" }),
      ...change.payload,
      decoded: { ...decoded, ...change.payload?.decoded },
    },
    order: {
      id: "tho_1",
      kind: "tovi_buy",
      status: "created",
      coin_chain: chain,
      coin_address: payer,
      amount_in: "5",
      expires_at: new Date(EXPIRY * 1000 + 999).toISOString(),
      terms: { amount_in: "5", source_asset: "the.coin", minimum_stable_1e8: "25" },
      legs: { nvt: { deposit_address: LEG } },
      ...change.order,
    },
  };
  const { adapter } = await depositAdapterOf(chain);
  return checkDeposit(instruction, adapter.rules);
}

beforeEach(() => {
  // A fixed clock keeps the expiry checks independent of when the tests run.
  jest.spyOn(Date, "now").mockReturnValue(NOW);
  // The EVM rules look up the expected chain id in this store. Without it, the valid Ethereum
  // deposit would be refused as well.
  const serverConfig = { chainId: { MAIN_NET: { ethereum: 1 } } } as unknown as ServerConfig;
  useServerConfigStore.setState({ serverConfig });
});
afterEach(() => jest.restoreAllMocks());

/**
 * Each entry is a chain with its payer and vault. Bitcoin uses one address for both.
 */
const CHAINS: readonly (readonly [string, readonly string[]])[] = [
  ["ethereum", [`0x${"EF".repeat(20)}`, VAULT]],
  ["solana", SOLANA],
  ["tron", TRON],
  ["bitcoin", [BITCOIN, BITCOIN]],
];

test.each(CHAINS)("on %s, late or mismatched deposits are rejected", async (chain, wallets) => {
  const run = (change?: Change) => check(chain, wallets, change);
  expect(await run()).toMatchObject({ amount: 5n, memo: new TextEncoder().encode(MEMO) });
  // An order's change replaces `terms` as a whole, so the case that raises the minimum has to
  // repeat the other terms.
  const terms = { amount_in: "5", source_asset: "the.coin", minimum_stable_1e8: "25" };
  // The second case pays the payer instead of the vault. Where the two are the same address, as
  // for Bitcoin, it uses a broken address instead.
  const wrong: Change[] = [
    { payload: { value: "6" } },
    { payload: { to: wallets[0] === wallets[1] ? "bc1" : wallets[0] } },
    { payload: { decoded: { destination_deposit_address: EVM } } },
    { payload: { decoded: { limit_1e8: "24" } } },
    { payload: { decoded: { memo: `${MEMO}:x` } } },
    { payload: { deposit_expiry: EXPIRY + 1 } },
    { order: { terms: { ...terms, minimum_stable_1e8: "26" } } },
    { order: { amount_in: "4" } },
    { order: { legs: { nvt: { deposit_address: EVM } } } },
    { order: { coin_address: "somebody" } },
  ];
  for (const change of wrong) {
    await expect(run(change)).rejects.toMatchObject({ reason: "invalid_deposit" });
  }
  // The limit is 90 seconds before the expiry: exactly 90,000 ms left still passes, and 89,999 ms
  // is too late. The reason is then `expired`, not `invalid_deposit`.
  jest.spyOn(Date, "now").mockReturnValue(EXPIRY * 1000 - 90_000);
  await run();
  jest.spyOn(Date, "now").mockReturnValue(EXPIRY * 1000 - 89_999);
  await expect(run()).rejects.toMatchObject({ reason: "expired" });
});

test("an EVM deposit's call data must match the instructions and pay the chain's native coin", async () => {
  const run = (payload: ThorchainCustomerDeposit) => check("ethereum", CHAINS[0]![1], { payload });
  const rejection = { reason: "invalid_deposit" };
  // The call and the decoded fields name the same token, so they agree with each other, and what
  // remains to reject is that it isn't the native coin.
  const token = { data: callOf(TOKEN), decoded: { asset: TOKEN } };
  // The fourth case keeps the arguments but swaps in the selector of an ERC-20 `transfer`. The
  // last one names a chain id other than the configured 1.
  for (const payload of [
    token,
    { data: callOf(zeroAddress, 6n) },
    { data: callOf(zeroAddress, 5n, `${MEMO}/`) },
    { data: `0xa9059cbb${callOf(zeroAddress).slice(10)}` },
    { chain_id: 56 },
  ]) {
    await expect(run(payload)).rejects.toMatchObject(rejection);
  }
});

test("a Bitcoin deposit's change must go to the payer, while Solana and Tron ignore the change address", async () => {
  const run = (chain: string, wallets: string[], change_address: string) =>
    check(chain, wallets, { payload: { change_address } });
  for (const change of ["", BITCOIN]) await run("bitcoin", [BITCOIN, BITCOIN], change);
  await expect(run("bitcoin", [BITCOIN, BITCOIN], "somebody")).rejects.toThrow("invalid_deposit");
  // "somebody" isn't an address on either chain, so these calls would fail if the change address
  // were checked.
  for (const change of ["", "somebody"]) {
    await run("solana", SOLANA, change);
    await run("tron", TRON, change);
  }
});

test("case matters in Bitcoin memos and Tron addresses, but not in Tron memos and Bitcoin addresses", async () => {
  // The address in the memo is lowercase already, so this changes just "ETH.USDC". The decoded
  // memo keeps its capitals, so the two differ in case alone.
  const memo = MEMO.toLowerCase();
  await check("tron", TRON, { payload: { memo } });
  await expect(check("bitcoin", [BITCOIN, BITCOIN], { payload: { memo } })).rejects.toThrow(
    "invalid_deposit",
  );
  // A Bech32 address means the same in capitals. Changing the case of a Base58 address, as for
  // Tron below, makes it a different text that no longer matches the payer.
  await check("bitcoin", [BITCOIN, BITCOIN], { signer: BITCOIN.toUpperCase() });
  await expect(check("tron", TRON, { signer: TRON[0]!.toLowerCase() })).rejects.toThrow(
    "invalid_deposit",
  );
});
