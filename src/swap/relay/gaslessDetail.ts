// The gasless part of a buy order: a request that moves the deposit and pays the network fee in the same stablecoin.
// The relay prepares it, and the user signs it.
import { flag, number, record, text, textOrNumber, type Infer } from "@/base/validation/schemas";

/** In base units, as a string or a number. The strict validation comes later, before signing. */
const amountSchema = textOrNumber;

const domainSchema = record({
  name: text,
  version: text,
  chainId: number,
  verifyingContract: text,
});

export const swapGaslessDetailSchema = record(
  {},
  {
    status: text,
    chain_id: number,
    token_address: text,
    token_decimals: number,
    /** The forwarder contract, which carries out the request and may need approval to spend the token. */
    relay_address: text,
    domain: domainSchema,
    forward_request: record(
      { from: text, to: text, fee: amountSchema, nonce: amountSchema, deadline: amountSchema },
      {
        tokenAddress: text,
        transferAmount: amountSchema,
        /** On Tron, replaces the two fields above. */
        amount: amountSchema,
      },
    ),
    /** The relay's fee, in the stablecoin. */
    fee: amountSchema,
    /** What arrives at the deposit address. */
    net_amount: amountSchema,
    /** `net_amount` plus `fee`. */
    total_amount: amountSchema,
    approval_required: flag,
    /** Whether the relay pays for the approval. */
    approval_sponsorship_available: flag,
    approval_spender: text,
    required_allowance: amountSchema,
    approval_gas_limit: number,
    /** In wei. */
    approval_gas_price: text,
    permit: record(
      {},
      {
        primary_type: text,
        domain: domainSchema,
        message: record({
          owner: text,
          spender: text,
          value: amountSchema,
          nonce: amountSchema,
          deadline: amountSchema,
        }),
      },
    ),
    tx_hash: text,
    error_code: text,
    last_error: text,
    // Only on Tron:
    fee_type: text,
    fee_value: amountSchema,
    approval: record(
      {},
      {
        owner_address: text,
        contract_address: text,
        spender_address: text,
        amount: text,
        fee_limit_sun: number,
        expiration_extension_seconds: number,
      },
    ),
  },
);
export type SwapGaslessDetail = Infer<typeof swapGaslessDetailSchema>;

/**
 * If the signed nonce was stale, the relay's error response contains a new request. Sign that one only if it's
 * complete.
 */
export const hasCompleteSigningData = (detail: unknown): boolean => {
  const { domain: signedFor, forward_request: request } = swapGaslessDetailSchema(detail) ?? {};
  const isEvm = request?.tokenAddress !== undefined && typeof request.transferAmount === "string";
  return (
    signedFor !== undefined &&
    request !== undefined &&
    typeof request.fee === "string" &&
    (isEvm || typeof request.amount === "string")
  );
};

/** The relay has the signed request, and may already have broadcast it. */
export const IN_FLIGHT_STATUSES: readonly (string | undefined)[] = [
  "submitting",
  "submitted",
  "verifying_transaction",
  "confirmed",
];

export const isSwapGaslessGasPaymentMethod = (
  method: string | undefined,
): method is "usdt" | "usdc" => method === "usdt" || method === "usdc";
