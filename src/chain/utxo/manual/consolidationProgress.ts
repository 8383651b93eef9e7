// Saves the progress of merging an account's KELV outputs, so that it can continue after a pause or a restart of the
// app.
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

/** The node's plan. Each group of outputs is merged into one. */
export type ConsolidationRound = {
  /** Starts at 1. */
  roundNumber: number;
  groups: Utxo[][];
  /** How many groups were sent. */
  completedGroups: number;
  totalGroups: number;
  /** Whether every group has been tried. */
  completed: boolean;
  createdAt: number;
  /** The indexes of the sent groups in `groups`. */
  sentGroups?: number[];
};

export const sentGroupsOf = (rounds: readonly ConsolidationRound[]): number =>
  rounds.reduce((sum, { completedGroups }) => sum + completedGroups, 0);

export type ConsolidationProgress = {
  /** The account's short address, which can be the same on several networks. */
  accountKey: string;
  networkMode?: string;
  rounds: ConsolidationRound[];
  /** The index of the next group in the last round. */
  currentGroupInRound: number;
  lastState: string;
  /** How many transactions the account should have, unless it has been used elsewhere. */
  lastTotalTransactions?: number;
  /** The txid of the group in progress, saved before it's sent. */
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

/** Errors are only logged. Merging can continue without saved progress, since the node can be asked for a new plan. */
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

/** Undefined if nothing usable is saved for this account on this network. */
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
