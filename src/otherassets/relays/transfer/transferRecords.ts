// The transfer relay's requests and responses. The relay sends USDT and USDC on Ethereum and BNB Smart Chain, and takes
// its fee in the same token. Amounts are in the token's base units.
import {
  count,
  flag,
  listOf,
  number,
  record,
  text,
  type Infer,
  type Schema,
} from "@/base/validation/schemas";

export type TransferGaslessChain = "bsc" | "ethereum";
export type TransferGaslessToken = "usdt" | "usdc";

/** Amounts are strings, but whole numbers are accepted too. */
const amountText: Schema<string> = (value) =>
  Number.isSafeInteger(value) ? String(value) : text(value);

export const transferGaslessAssetSchema = record(
  {
    chain: text,
    chain_id: number,
    symbol: text,
    /** The address of the token's contract. */
    address: text,
    decimals: count,
    /** The tokens in which the fee may be paid. */
    gas_payment_methods: listOf(text),
    /** The domain that the transfer is signed for. Its `verifying_contract` carries out the transfer. */
    transfer_eip712: record({
      name: text,
      version: text,
      chain_id: number,
      verifying_contract: text,
      primary_type: text,
    }),
  },
  {
    gasless_fee_type: text,
    gasless_fee_value: amountText,
    approval_spender: text,
    approval_gas_limit: number,
    max_approval_transactions: number,
  },
);
export type TransferGaslessAsset = Infer<typeof transferGaslessAssetSchema>;

export const transferGaslessEligibilitySchema = record(
  {},
  {
    /** The relay would pay for an approval. */
    approval_sponsorship_available: flag,
    approval_sponsorship_reason: text,
    /** How much the relay's contract may already spend. */
    allowance: amountText,
  },
);
export type TransferGaslessEligibility = Infer<typeof transferGaslessEligibilitySchema>;

export const transferGaslessStatusSchema = record(
  { transfer_id: text, status: text },
  {
    error_code: text,
    relay_tx_hash: text,
    transactions: listOf(record({ type: text, tx_hash: text })),
  },
);
export type TransferGaslessStatusRecord = Infer<typeof transferGaslessStatusSchema>;

export type ForwardRequest = {
  from: string;
  to: string;
  tokenAddress: string;
  /** The recipient's amount plus the fee. */
  amount: string;
  nonce: number;
  /** In Unix seconds. */
  deadline: number;
};

export type TransferGaslessReference = { type: "swap_order"; id: string };

export type TransferGaslessSubmitBody = {
  chain: string;
  token: TransferGaslessToken;
  gas_payment_method: TransferGaslessToken;
  forward_request: ForwardRequest;
  signature: string;
  /** Signed, for the relay to broadcast. */
  approval_transactions: string[];
  reference?: TransferGaslessReference;
};

export const TRANSFER_GASLESS_TERMINAL_STATUSES = ["CONFIRMED", "FAILED", "EXPIRED"] as const;
type TransferGaslessTerminalStatus = (typeof TRANSFER_GASLESS_TERMINAL_STATUSES)[number];

export const isTransferGaslessTerminalStatus = (
  status: string,
): status is TransferGaslessTerminalStatus =>
  TRANSFER_GASLESS_TERMINAL_STATUSES.some((last) => last === status);

/**
 * The relay's own transaction. The relay reports it in a separate field or in the list of the transfer's transactions.
 */
export function pickTransferRelayTxHash({
  relay_tx_hash: hash,
  transactions = [],
}: TransferGaslessStatusRecord): string | undefined {
  const relayed = [...transactions]
    .reverse()
    .find(({ type, tx_hash }) => type === "RELAY" && tx_hash);
  return hash || relayed?.tx_hash;
}
