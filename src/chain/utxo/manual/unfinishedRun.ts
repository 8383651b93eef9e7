// What an earlier round, or an earlier run, has left to merge. Pure.
import type { Utxo } from "../../node/dazTransaction";
import {
  sentGroupsOf,
  type ConsolidationProgress,
  type ConsolidationRound,
} from "./consolidationProgress";

/** A transaction may have several outputs of one value. */
const utxoKey = ({ txid, value, index, serialNumber }: Utxo): string =>
  [txid, value, index, serialNumber].join(":");
const planKey = (groups: readonly Utxo[][]): string =>
  groups.map((group) => group.map(utxoKey).join()).join("|");

/**
 * What of the node's plan is still to be done. Until a merge has its blocks the node may plan the same outputs again.
 */
export function newGroups(plan: Utxo[][], rounds: readonly ConsolidationRound[]): Utxo[][] {
  // A node may order the outputs that it refuses anew each time.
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

/** Somebody else has added a transaction since: the plan may name outputs that are spent. */
export const isOutdated = (
  { lastTotalTransactions: last, sending }: ConsolidationProgress,
  now: number,
) => last !== undefined && now !== last && !(sending && now === last + 1);

/**
 * Once a round has been gone through, only what it has sent is kept: what failed, for want of a connection say, is to
 * be planned again.
 */
export function withoutFailed(saved: ConsolidationProgress): ConsolidationProgress {
  const { rounds, currentGroupInRound: groupIndex } = saved;
  const round = rounds.at(-1);
  if (!round || groupIndex < round.groups.length) return saved;
  const { completedGroups, sentGroups = [] } = round;
  // Older records don't tell which groups were sent.
  if (sentGroups.length !== completedGroups) return saved;
  const groups = sentGroups.flatMap((sent) => round.groups.slice(sent, sent + 1));
  const kept = { ...round, groups, totalGroups: groups.length, sentGroups: [...groups.keys()] };
  return {
    ...saved,
    rounds: [...rounds.slice(0, -1), ...(groups.length > 0 ? [kept] : [])],
    currentGroupInRound: groups.length,
  };
}
