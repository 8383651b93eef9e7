// How a chain handles the requests that users sign for their deposits.
import { z } from "zod";
import type { Forward, Order } from "./orders";

const hex = z.string().regex(/^(0x)?([0-9a-fA-F]{2})+$/);
const signatureSchema = z.string().regex(/^0x[0-9a-fA-F]{130}$/);
/** The signature, optionally with the approval or permit that lets the forwarder move the token. */
export const submissionSchema = z.union([
  z.strictObject({ signature: signatureSchema }),
  z.strictObject({
    signature: signatureSchema,
    approval_transactions: z.array(hex.max(16_384)).min(1).max(2),
  }),
  z.strictObject({ signature: signatureSchema, permit_signature: signatureSchema }),
  z.strictObject({
    signature: signatureSchema,
    tron_approval: z.strictObject({ tx_id: hex, raw_data_hex: hex, signature: hex }),
  }),
]);
export type Submission = z.output<typeof submissionSchema>;

/** An order with the request that moves its deposit. */
export type ForwardOrder = Order & { forward: Forward };

/** The total that leaves the user's wallet. */
export const totalOf = ({ amountIn, forward }: ForwardOrder) =>
  BigInt(amountIn) + BigInt(forward.fee);

/** The chain's contract decides whether a request is valid. */
export type ForwardChain = {
  /** In seconds. */
  now(): number;
  /** The fee for moving a deposit. It's `relayFee`, unless the chain's forwarder sets its own. */
  feeOf(relayFee: string): Promise<string>;
  newNonce(wallet: string): Promise<string>;
  /** Uses up the wallet's current nonce, if the chain's nonces are sequential. */
  skipNonce(wallet: string): Promise<unknown>;
  balanceOf(wallet: string): Promise<bigint>;
  /** How much the forwarder may spend. */
  allowanceOf(wallet: string): Promise<bigint>;
  /** Why the contract would reject the signed request; empty if it wouldn't. */
  problem(order: ForwardOrder, signature: string): Promise<string>;
  /** An error code if the submission doesn't give the forwarder its allowance. */
  approvalProblem(order: ForwardOrder, posted: Submission): Promise<string | undefined>;
  /** Takes the next step of the approval, and returns the changes to the request. */
  approve(order: ForwardOrder): Promise<Partial<Forward>>;
  /** Resolves to the transaction's hash. */
  forward(order: ForwardOrder): Promise<string>;
  /** Undefined until the transaction is mined, then whether it succeeded. */
  resultOf(hash: string): Promise<boolean | undefined>;
  /** The fields of the order's details that depend on the chain. */
  detail(order: ForwardOrder, allowance: bigint): Promise<Record<string, unknown>>;
};
