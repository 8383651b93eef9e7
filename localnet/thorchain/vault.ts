import { createHash } from "node:crypto";

/** A payment to the vault as the chain shows it. */
export type Deposit = {
  hash: string;
  from: string;
  /** In base units. */
  amount: string;
  /** Says which order it is for. */
  memo: string;
  /** Final enough to act on. */
  isSettled: boolean;
};

type Call = { amount: string; memo: string; wallet: string; expiry: number };

export type Vault = {
  address: string;
  /** The contract through which the vault is paid. */
  router?: string;
  isAddress(text: string): boolean;
  /** Vaults have long been in use when somebody pays them. */
  open?(): Promise<void>;
  /** What the instruction has besides what all chains have. */
  callOf?(call: Call): Promise<{ decoded?: object } & Record<string, unknown>>;
  /** Undefined for what is no payment to the vault, or has failed. */
  find(hash: string): Promise<Deposit | undefined>;
  /** Oldest first. */
  deposits(): Promise<Deposit[]>;
  /** Resolves to the transaction's hash. */
  pay(to: string, amount: bigint): Promise<string>;
};

/** Names a vault on its chain; no key belongs to it. */
export const vaultHash = (chain: string, network: string): string =>
  createHash("sha256").update(`vault ${chain} ${network}`).digest("hex");
