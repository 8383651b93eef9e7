// The pools through which users provide liquidity to the bridge, as listed by their service.
import { format } from "date-fns/format";
import { count, nonEmptyText, record, text, type Schema } from "@/base/validation/schemas";
import { bn } from "@/base/amounts/decimal";
import { groupDigits } from "@/base/amounts/formatNumber";

export type BridgeLiquidityPool = {
  /** The chain's ID and the agent's address. */
  id: string;
  chainId: number;
  rpcUrl: string;
  chainName: string;
  title: string;
  description: string;
  /** As formatted by the service. */
  apr: string;
  /** The pool's agent, which tracks who provided how much liquidity. */
  lpaContract: `0x${string}`;
  underlyingTokenAddress: `0x${string}`;
  lptokenAddress: `0x${string}`;
  lptokenName: string;
  lptokenSymbol: string;
  lptokenDecimals: number;
  lptokenTotalSupply: string;
};

const anyText: Schema<string> = (value) =>
  typeof value === "string" || typeof value === "number" ? String(value) : undefined;

const addressSchema: Schema<`0x${string}`> = (value) =>
  /^0x[0-9a-f]{40}$/i.test(text(value) ?? "") ? (value as `0x${string}`) : undefined;

/** Also accepts a string of digits. */
const wholeNumber: Schema<number> = (value) =>
  count(typeof value === "string" && /^\d+$/.test(value) ? Number(value) : value);

const poolSchema = record(
  {
    chain_id: anyText,
    lpa_contract: addressSchema,
    underlying_token_address: addressSchema,
    lptoken_address: addressSchema,
  },
  {
    rpc_url: text,
    title: text,
    description: text,
    apr: anyText,
    lptoken_name: text,
    lptoken_symbol: nonEmptyText,
    lptoken_decimals: wholeNumber,
    lptoken_total_supply: anyText,
  },
);

const CHAIN_NAMES: Partial<Record<number, string>> = {
  1: "Ethereum",
  44_001: "Vexa",
  44_003: "Vexa",
};

/** Undefined if the entry lacks its chain or the address of a contract. */
export const parsePool: Schema<BridgeLiquidityPool> = (value) => {
  const pool = poolSchema(value);
  if (!pool) return undefined;
  const chainId = Number(pool.chain_id);
  return {
    id: `${pool.chain_id}-${pool.lpa_contract}`,
    chainId,
    rpcUrl: pool.rpc_url ?? "",
    chainName: CHAIN_NAMES[chainId] ?? `Chain ${chainId}`,
    title: pool.title ?? "",
    description: pool.description ?? "",
    apr: pool.apr ?? "",
    lpaContract: pool.lpa_contract,
    underlyingTokenAddress: pool.underlying_token_address,
    lptokenAddress: pool.lptoken_address,
    lptokenName: pool.lptoken_name ?? "",
    lptokenSymbol: pool.lptoken_symbol ?? "",
    lptokenDecimals: pool.lptoken_decimals ?? 18,
    lptokenTotalSupply: pool.lptoken_total_supply ?? "",
  };
};

/** With 2 to `most` fraction digits, except for "0" and "< 0.0001". */
export function formatPoolTokenAmount(raw: bigint, decimals: number, most = 4): string {
  if (raw === 0n) return "0";
  const amount = bn(raw).shiftedBy(-decimals);
  if (amount.lt("0.0001")) return "< 0.0001";
  const [integer, fraction = ""] = amount.toFixed(most).split(".");
  return groupDigits(`${integer}.${fraction.replace(/0+$/, "").padEnd(Math.min(2, most), "0")}`);
}

/** `seconds` since 1970. */
export const formatDepositDate = (seconds: bigint): string =>
  seconds === 0n ? "—" : format(new Date(Number(seconds) * 1000), "yyyy-MM-dd");
