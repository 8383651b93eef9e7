// How far the merging of an account's KELV has come, so that it goes on there after a pause or when the app was closed.
import {
  count,
  nonEmptyText,
  flag,
  looseRecord,
  record,
  text,
  time,
  strictListOf,
} from "@/base/validation/schemas";
import { storage } from "@/base/storage/storage";
import type { Utxo } from "../../node/dazTransaction";

export type ConsolidationState =
  | "idle"
  | "planning"
  | "consolidating"
  | "paused"
  | "completed"
  | "error";

/** The node's plan: each group of outputs becomes one. */
export type ConsolidationRound = {
  /** From 1. */
  roundNumber: number;
  groups: Utxo[][];
  /** Those whose transaction was sent. */
  completedGroups: number;
  totalGroups: number;
  /** Every group has been tried. */
  completed: boolean;
  createdAt: number;
  /** Their places in `groups`. */
  sentGroups?: number[];
};

export const sentGroupsOf = (rounds: readonly ConsolidationRound[]): number =>
  rounds.reduce((sum, { completedGroups }) => sum + completedGroups, 0);

export type ConsolidationProgress = {
  /** The account's short address, which is the same in several networks. */
  accountKey: string;
  networkMode?: string;
  rounds: ConsolidationRound[];
  /** The place of the next group in the last round. */
  currentGroupInRound: number;
  lastState: string;
  /** How many transactions the account has if nobody but the merging has added one. */
  lastTotalTransactions?: number;
  /** Written before it is sent: the txid of the group in progress. */
  sending?: string;
};

const keyOf = (accountKey: string) => `utxo_consolidation_${accountKey}`;

const progressSchema = record(
  {
    accountKey: nonEmptyText,
    rounds: strictListOf(
      record(
        {
          roundNumber: count,
          groups: strictListOf(strictListOf(looseRecord({ txid: nonEmptyText, value: time }))),
          completedGroups: count,
          totalGroups: count,
          completed: flag,
          createdAt: count,
        },
        { sentGroups: strictListOf(count) },
      ),
      1,
    ),
    currentGroupInRound: count,
    lastState: text,
  },
  { networkMode: nonEmptyText, lastTotalTransactions: count, sending: nonEmptyText },
);

/** The merging goes on without it: what it says can be asked of the node again. */
const warn = (what: string) => (error: unknown) =>
  console.warn(`Failed to ${what} consolidation progress`, String(error));

export const saveProgress = (saved: ConsolidationProgress): Promise<void> =>
  storage
    .setItem(
      keyOf(saved.accountKey),
      JSON.stringify({
        ...saved,
        currentRound: saved.rounds.length,
        createdAt: saved.rounds.at(-1)?.createdAt,
      }),
    )
    .catch(warn("save"));

/** Nothing for an account that has none, or has one of another network. */
export async function loadProgress(
  accountKey: string,
  networkMode: string,
): Promise<ConsolidationProgress | undefined> {
  try {
    const saved = progressSchema(JSON.parse((await storage.getItem(keyOf(accountKey))) ?? "null"));
    return (saved?.networkMode ?? networkMode) === networkMode ? saved : undefined;
  } catch (error) {
    warn("load")(error);
    return undefined;
  }
}

export const clearProgress = (accountKey: string): Promise<void> =>
  storage.removeItem(keyOf(accountKey)).catch(warn("clear"));
