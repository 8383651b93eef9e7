// Finds out what an earlier round, or an earlier run, left to merge. Pure.
import type { Utxo } from "../../node/dazTransaction";
import {
  sentGroupsOf,
  type ConsolidationProgress,
  type ConsolidationRound,
} from "./consolidationProgress";

/** A transaction can have several outputs of the same value. */
const utxoKey = ({ txid, value, index, serialNumber }: Utxo): string =>
  [txid, value, index, serialNumber].join(":");
const planKey = (groups: readonly Utxo[][]): string =>
  groups.map((group) => group.map(utxoKey).join()).join("|");

/**
 * The groups of the node's plan that still have to be merged. Until a merge is confirmed, the node may plan the same
 * outputs again.
 */
export function newGroups(plan: Utxo[][], rounds: readonly ConsolidationRound[]): Utxo[][] {
  // Give up after two rounds in a row that sent nothing. Comparing plans, as below, isn't enough, since the node may
  // reorder outputs that it refuses.
  const isHopeless = rounds.length > 1 && sentGroupsOf(rounds.slice(-2)) === 0;
  if (isHopeless) return [];
  const spent = new Set(
    rounds.flatMap(({ groups, sentGroups = [] }) =>
      sentGroups.flatMap((index) => groups[index]?.map(utxoKey) ?? []),
    ),
  );
  const remaining = plan.filter((group) => !group.some((utxo) => spent.has(utxoKey(utxo))));
  const last = planKey(rounds.at(-1)?.groups ?? []);
  return [plan, remaining].some((groups) => planKey(groups) === last) ? [] : remaining;
}

/** The account has other new transactions, so the plan may contain outputs that are already spent. */
export const isOutdated = (
  { lastTotalTransactions: last, sending }: ConsolidationProgress,
  now: number,
) => last !== undefined && now !== last && !(sending && now === last + 1);

/**
 * Once every group of a round has been tried, keeps only those that were sent. The ones that failed, for example for
 * lack of a connection, are planned again.
 */
export function withoutFailed(saved: ConsolidationProgress): ConsolidationProgress {
  const { rounds, currentGroupInRound: groupIndex } = saved;
  const round = rounds.at(-1);
  if (!round || groupIndex < round.groups.length) return saved;
  const { completedGroups, sentGroups = [] } = round;
  // Older records don't say which groups were sent.
  if (sentGroups.length !== completedGroups) return saved;
  const groups = sentGroups.flatMap((sent) => round.groups.slice(sent, sent + 1));
  const kept = { ...round, groups, totalGroups: groups.length, sentGroups: [...groups.keys()] };
  return {
    ...saved,
    rounds: [...rounds.slice(0, -1), ...(groups.length > 0 ? [kept] : [])],
    currentGroupInRound: groups.length,
  };
}
