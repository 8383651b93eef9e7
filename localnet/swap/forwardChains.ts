// What a chain does with the requests that users sign for their deposits.
import { z } from "zod";
import type { Forward, Order } from "./orders";

const hex = z.string().regex(/^(0x)?([0-9a-fA-F]{2})+$/);
const signature = z.string().regex(/^0x[0-9a-fA-F]{130}$/);
/** The signature alone, or with what gives the forwarder its allowance. */
export const submissionSchema = z.union([
  z.strictObject({ signature }),
  z.strictObject({ signature, approval_transactions: z.array(hex.max(16_384)).min(1).max(2) }),
  z.strictObject({ signature, permit_signature: signature }),
  z.strictObject({
    signature,
    tron_approval: z.strictObject({ tx_id: hex, raw_data_hex: hex, signature: hex }),
  }),
]);
export type Submission = z.output<typeof submissionSchema>;

/** An order with the request that moves its deposit. */
export type ForwardOrder = Order & { forward: Forward };

/** What leaves the user's wallet. */
export const totalOf = ({ amountIn, forward }: ForwardOrder) =>
  BigInt(amountIn) + BigInt(forward.fee);

/** The contract has the last word on each request. */
export type ForwardChain = {
  /** In seconds. */
  now(): number;
  /** For moving a deposit, when the relay's own fee is this one. */
  feeOf(relayFee: string): Promise<string>;
  newNonce(wallet: string): Promise<string>;
  /** Takes the wallet's present nonce out of use, where there is such a thing. */
  skipNonce(wallet: string): Promise<unknown>;
  balanceOf(wallet: string): Promise<bigint>;
  /** How much the forwarder may take. */
  allowanceOf(wallet: string): Promise<bigint>;
  /** Why the contract would refuse the signed request; empty when it would not. */
  problem(order: ForwardOrder, signature: string): Promise<string>;
  /** A code when what was posted doesn't give the forwarder its allowance. */
  approvalProblem(order: ForwardOrder, posted: Submission): Promise<string | undefined>;
  /** The next step towards the allowance. */
  approve(order: ForwardOrder): Promise<Partial<Forward>>;
  /** Resolves to the transaction's hash. */
  forward(order: ForwardOrder): Promise<string>;
  /** Undefined while no block has the transaction. */
  resultOf(hash: string): Promise<boolean | undefined>;
  /** Members of the order's detail that are this chain's own. */
  detail(order: ForwardOrder, allowance: bigint): Promise<Record<string, unknown>>;
};
