import { createHash } from "node:crypto";

/** A payment to the vault, according to the chain. */
export type Deposit = {
  hash: string;
  from: string;
  /** In base units. */
  amount: string;
  /** Says which order the payment is for. */
  memo: string;
  /** Whether the payment is final enough to act on. */
  isSettled: boolean;
};

type Call = { amount: string; memo: string; wallet: string; expiry: number };

export type Vault = {
  address: string;
  /** The contract through which the vault is paid. */
  router?: string;
  isAddress(text: string): boolean;
  /** Prepares a new vault to receive payments. Real vaults have long been in use. */
  open?(): Promise<void>;
  /** Fields of the payment instruction that only this chain has. */
  callOf?(call: Call): Promise<{ decoded?: object } & Record<string, unknown>>;
  /** Undefined if the transaction isn't a payment to the vault, or failed. */
  find(hash: string): Promise<Deposit | undefined>;
  /** Oldest first. */
  deposits(): Promise<Deposit[]>;
  /** Resolves to the transaction's hash. */
  pay(to: string, amount: bigint): Promise<string>;
};

/** The vault's address is made from this hash, so no one has a private key for it. */
export const vaultHash = (chain: string, network: string): string =>
  createHash("sha256").update(`vault ${chain} ${network}`).digest("hex");
