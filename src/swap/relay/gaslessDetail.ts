// The gasless part of a buy order: a request that moves the deposit and pays for it in the same stablecoin. The relay
// prepares it, the user signs it.
import { flag, number, record, text, textOrNumber, type Infer } from "@/base/validation/schemas";

/** In base units, as digits or as a number. Whoever signs for it looks at it closely. */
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
    /** Carries the request out, and may take the token for it. */
    relay_address: text,
    domain: domainSchema,
    forward_request: record(
      { from: text, to: text, fee: amountSchema, nonce: amountSchema, deadline: amountSchema },
      {
        tokenAddress: text,
        transferAmount: amountSchema,
        /** On Tron in place of the two. */
        amount: amountSchema,
      },
    ),
    /** Of the relay, in the stablecoin. */
    fee: amountSchema,
    /** What reaches the deposit address. */
    net_amount: amountSchema,
    /** Both together. */
    total_amount: amountSchema,
    approval_required: flag,
    /** The relay pays for the approval. */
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
    // Tron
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

/** What a stale nonce's answer brings in place of the old request; it may be signed only when it is whole. */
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

/** The relay has it, and may have brought it to the chain. */
export const IN_FLIGHT_STATUSES: readonly (string | undefined)[] = [
  "submitting",
  "submitted",
  "verifying_transaction",
  "confirmed",
];

export const isSwapGaslessGasPaymentMethod = (
  method: string | undefined,
): method is "usdt" | "usdc" => method === "usdt" || method === "usdc";
