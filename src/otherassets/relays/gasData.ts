// What the relays report about a chain's latest block and its gas price. An approval that they broadcast must offer a
// gas price that they accept, and that's still high enough when it reaches the chain.
import { fieldsOf } from "@/base/validation/fieldsOf";
import {
  positiveCount,
  record,
  text,
  textMatching,
  type Infer,
  type Schema,
} from "@/base/validation/schemas";
import { DEFAULT_NETWORK_MODE, isAddedNetwork, type NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { HttpError } from "@/base/http/httpError";
import { requireOtherAssetsChainId } from "../endpoints/chainGuards";
import { createSwapRelayClient, createTransferGaslessClient } from "../endpoints/serviceClients";
import { transferGaslessChainForNetwork } from "./transfer/transferPath";
import type { TransferGaslessChain } from "./transfer/transferRecords";

/**
 * Exclusive: an age of exactly 30,000 ms is already too old.
 */
const MAX_AGE_MS = 30_000;
/** The compared timestamps come from different clocks, which may differ by this much. */
const MAX_CLOCK_LEAD_MS = 5000;
const MAX_UINT256 = 2n ** 256n - 1n;

/**
 * The message is the error code. `getGaslessRPCInfo` tells the two errors apart by it, so the
 * texts must stay in step with its catch block.
 */
const unavailable = () => new Error("RELAYER_UNAVAILABLE");
const unsupported = () => new Error("UNSUPPORTED_CHAIN");

/**
 * The pattern runs first because `BigInt` throws on text such as "1.5" and turns an empty string
 * into zero. It allows 78 digits, the length of the maximum, so the comparison is still needed: 78
 * nines would be too large.
 */
const isUint256 = (value: unknown): value is string =>
  typeof value === "string" && /^\d{1,78}$/.test(value) && BigInt(value) <= MAX_UINT256;

const uint256: Schema<string> = (value) => (isUint256(value) ? value : undefined);

/**
 * The two fees aren't listed because they may be null. `validateGaslessRPCInfo` checks them
 * separately.
 */
const rpcInfoSchema = record({
  chain: text,
  chain_id: positiveCount,
  block_hash: textMatching(/^0x[0-9a-f]{64}$/i),
  block_number: positiveCount,
  block_timestamp: positiveCount,
  block_gas_limit: positiveCount,
  queried_at: positiveCount,
  gas_price: (value) => (isUint256(value) && BigInt(value) > 0n ? value : undefined),
});
type Fees = Record<"base_fee_per_gas" | "max_priority_fee_per_gas", string | null>;
/** Times in Unix seconds, prices in wei. */
export type GaslessRPCInfo = Infer<typeof rpcInfoSchema> & Fees;

export const usesGaslessRPCInfo = (
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
): boolean => !isAddedNetwork(networkMode) && transferGaslessChainForNetwork(network) !== undefined;

/**
 * Throws for a network without a relay chain, so `readApprovalTerms` asks `usesGaslessRPCInfo`
 * first.
 */
export function gaslessRPCChain(network: OtherAssetsNetwork): TransferGaslessChain {
  const chain = transferGaslessChainForNetwork(network);
  if (!chain) throw unsupported();
  return chain;
}

export const gaslessRPCChainId = (networkMode: NetworkMode, chain: string): number =>
  requireOtherAssetsChainId(networkMode, chain === "bsc" ? "bnb-smart-chain" : "ethereum");

/**
 * An age is negative if the later event was timed by a clock that's behind. NaN fails both
 * comparisons, so a date that can't be parsed counts as not fresh.
 */
const isFresh = (age: number) => age >= -MAX_CLOCK_LEAD_MS && age < MAX_AGE_MS;

export function validateGaslessRPCInfo(
  info: unknown,
  date?: string,
  chain: TransferGaslessChain = "bsc",
  networkMode: NetworkMode = DEFAULT_NETWORK_MODE.TEST_NET_2,
): GaslessRPCInfo {
  if (typeof info !== "object" || info === null) throw unavailable();
  const fields = fieldsOf(info);
  // Compared before the other fields are parsed, so that data for another chain is reported as
  // UNSUPPORTED_CHAIN even if the rest of it is malformed.
  const isOtherChain =
    fields.chain !== chain || fields.chain_id !== gaslessRPCChainId(networkMode, chain);
  if (isOtherChain) throw unsupported();
  const parsed = rpcInfoSchema(info);
  // Null means that there's no such fee and passes. Undefined doesn't, so both keys must be
  // present.
  const { base_fee_per_gas: base, max_priority_fee_per_gas: priority } = fields;
  const hasFees = [base, priority].every((fee) => fee === null || uint256(fee) !== undefined);
  if (!parsed || !hasFees) throw unavailable();
  // Two gaps are measured, each with its own limit: from the block to the relay's query, and from
  // the query to the dated answer. With a block at 1000, a query at 1020 and an answer at 1045,
  // they are 20 and 25 seconds, so the data passes. Without a date, only the first gap counts.
  const queriedAt = parsed.queried_at * 1000;
  const isOld =
    !isFresh(queriedAt - parsed.block_timestamp * 1000) ||
    (date !== undefined && !isFresh(Date.parse(date) - queriedAt));
  if (isOld) throw unavailable();
  return {
    ...parsed,
    base_fee_per_gas: base as Fees["base_fee_per_gas"],
    max_priority_fee_per_gas: priority as Fees["max_priority_fee_per_gas"],
  };
}

/** `startedAt` comes from `performance.now()`, which isn't affected when the device's clock is changed. */
export function assertGaslessApprovalFresh(startedAt: number): void {
  // Written as a negated range so that NaN is refused too.
  const age = performance.now() - startedAt;
  if (!(age >= 0 && age < MAX_AGE_MS)) throw unavailable();
}

const SERVICES = {
  transfer: { clientOf: createTransferGaslessClient, path: "/rpc-info" },
  swap: { clientOf: createSwapRelayClient, path: "/swap/gasless/rpc-info" },
};

export async function getGaslessRPCInfo(
  kind: keyof typeof SERVICES,
  networkMode: NetworkMode,
  chain: TransferGaslessChain = "bsc",
): Promise<GaslessRPCInfo> {
  const { clientOf, path } = SERVICES[kind];
  // Taken before the request, so that the time spent waiting for the answer counts towards its
  // age.
  const startedAt = performance.now();
  try {
    const { data, headers } = await clientOf(networkMode).get(path, {
      params: { chain },
      timeout: 15_000,
      credentials: "same-origin",
      isDatedByChain: true,
      headers: {
        Accept: "application/json",
        "Cache-Control": "no-cache, no-store",
        Pragma: "no-cache",
      },
    });
    // Inside the try block, like the validation after it, so that their errors also go through the
    // mapping below.
    assertGaslessApprovalFresh(startedAt);
    return validateGaslessRPCInfo(data, headers.date, chain, networkMode);
  } catch (error) {
    // Callers get just two codes. Status 400 and a chain mismatch found by the validation become
    // UNSUPPORTED_CHAIN. Timeouts, other statuses and stale or malformed data become
    // RELAYER_UNAVAILABLE.
    const isOtherChain =
      error instanceof HttpError
        ? error.status === 400
        : (error as Error).message === "UNSUPPORTED_CHAIN";
    throw isOtherChain ? unsupported() : unavailable();
  }
}

/** In wei: 20% above the highest of the three prices, so that the approval doesn't get stuck. */
export function calculateBscApprovalGasPrice(
  { gas_price: relayPrice }: Pick<GaslessRPCInfo, "gas_price">,
  nodePrice: bigint,
  hint = "0",
): bigint {
  // Checked here as well because the hint doesn't pass through `validateGaslessRPCInfo`. A hint of
  // "-5" or "0.5" is refused, while the default "0" just never wins.
  if (!isUint256(relayPrice) || BigInt(relayPrice) === 0n || !isUint256(hint)) throw unavailable();
  const highest = [BigInt(relayPrice), nodePrice, BigInt(hint)].reduce((a, b) => (a > b ? a : b));
  // Adding 9 before the integer division rounds up: 101 gives 1221 / 10, so 122, where plain
  // truncation would give 121 and offer less than 20% more.
  const price = (highest * 12n + 9n) / 10n;
  // A highest price that fits can still exceed the maximum once 20% is added.
  if (price > MAX_UINT256) throw unavailable();
  return price;
}
