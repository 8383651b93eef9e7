// Estimates when a full balance can be spent again. Change and merged outputs can't be spent for a few blocks, and each
// merge that's still to come adds another wait.
import { bn, type Decimal, type DecimalInput } from "@/base/amounts/decimal";
import type { SubUnits } from "@/base/amounts/kelv";
import { API_REFETCH_INTERVAL, DIVIDE_AMOUNT } from "@/base/config/constants";
import type { CurrentStatus } from "../accounts/currentStatus";
import {
  planToviConsolidation,
  toviSupportsSponsoredConsolidation,
} from "../payment/outputs/consolidationPlan";
import type { NvtItem } from "./tokenClient";

/** How many blocks it takes before a new output can be spent. */
const BLOCK_NUM_PER_RING_GROUP = 3;
/** Used until the average block time is known. */
const FALLBACK_KELV_BLOCK_TIME_SEC = 200;
const UTXO_ROUND_SEND_SEC = 8;
/** How soon the balance is checked again, to confirm that the next merge or split can start. */
export const CONSOLIDATION_CONFIRM_RECHECK_MS = 10_000;
const POLL_INTERVAL_SEC = API_REFETCH_INTERVAL / 1000;
const MINUTE_MS = 60_000;

const KELV = "KELV";

/** A token, or KELV with the balances from the account's status. */
export type SpendWaitItem = Pick<
  NvtItem,
  | "identifier"
  | "symbol"
  | "unitScale"
  | "totalBalance"
  | "pendingBalance"
  | "txMaxSpendable"
  | "totalNumOfUTXO"
>;

export const nvtItemFromKelvStatus = (status: CurrentStatus | undefined) =>
  status &&
  ({
    identifier: KELV,
    symbol: KELV,
    unitScale: String(DIVIDE_AMOUNT),
    ...status,
    availableBalance: status.availableBalance ?? status.totalBalance,
    txMaxSpendable: (status.txMaxSpendable ?? status.availableBalance ?? "0") as SubUnits,
  } as SpendWaitItem);

export const isKelvSpendWait = ({ identifier }: { identifier: string }): boolean =>
  identifier === KELV;

export const blockTime = (avgBlockTimeSec: number | undefined): number =>
  avgBlockTimeSec && avgBlockTimeSec > 0 ? avgBlockTimeSec : FALLBACK_KELV_BLOCK_TIME_SEC;

/** How long a stage with this many transactions takes, until its outputs can be spent. */
export const utxoStageSec = (blockTimeSec: number, rounds = 0): number =>
  POLL_INTERVAL_SEC / 2 +
  CONSOLIDATION_CONFIRM_RECHECK_MS / 1000 +
  rounds * UTXO_ROUND_SEND_SEC +
  BLOCK_NUM_PER_RING_GROUP * blockTimeSec;

const finite = (value: Decimal): Decimal | undefined => (value.isFinite() ? value : undefined);

/** What can be spent after the wait. Undefined if the fee uses up the balance. */
export function spendWaitFullAmountSubUnit(
  { totalBalance }: Pick<SpendWaitItem, "totalBalance">,
  fee?: DecimalInput,
): string | undefined {
  const rest = finite(bn(totalBalance).minus(bn(fee)));
  return rest?.gt(0) ? rest.toFixed() : undefined;
}

export const hasSpendableGap = (spendable: DecimalInput, total: DecimalInput): boolean =>
  !!spendable && !!total && bn(total).gt(bn(spendable));

type EstimateParams = {
  nvt: SpendWaitItem;
  avgBlockTimeSec?: number;
  autoConsolidates: boolean;
  feeSubUnit?: DecimalInput;
  /** When the last merge was sent, in ms. */
  stageSentAt?: number;
  now?: number;
};

export type NvtSpendWaitEstimate = { minutes: number; stages: number };

/** Undefined if the wallet doesn't merge this token, or if there's nothing to wait for. */
export function estimateNvtSpendWait({
  nvt,
  avgBlockTimeSec,
  autoConsolidates,
  feeSubUnit,
  stageSentAt,
  now = Date.now(),
}: EstimateParams): NvtSpendWaitEstimate | undefined {
  const isKelv = isKelvSpendWait(nvt);
  if (!autoConsolidates || !(isKelv || toviSupportsSponsoredConsolidation(nvt))) return undefined;
  const full = spendWaitFullAmountSubUnit(nvt, feeSubUnit);
  const spendable = bn(nvt.txMaxSpendable).minus(bn(feeSubUnit));
  if (!full || !spendable.isFinite() || spendable.gte(full)) return undefined;

  const ringGroupSec = BLOCK_NUM_PER_RING_GROUP * blockTime(avgBlockTimeSec);
  const sinceSent =
    stageSentAt !== undefined && stageSentAt <= now ? (now - stageSentAt) / 1000 : undefined;
  const isPending = bn(nvt.pendingBalance).gt(0);
  const wait =
    sinceSent === undefined ? ringGroupSec : Math.max(POLL_INTERVAL_SEC, ringGroupSec - sinceSent);
  const stages = isKelv ? [] : planToviConsolidation(nvt.totalNumOfUTXO ?? 0);
  const seconds = stages.reduce(
    (sum, { roundInputs }) => sum + utxoStageSec(blockTime(avgBlockTimeSec), roundInputs.length),
    isPending ? wait : 0,
  );
  return seconds > 0
    ? { minutes: Math.max(1, Math.ceil(seconds / 60)), stages: stages.length }
    : undefined;
}

export const freezeNvtSpendWait = ({ minutes, stages }: NvtSpendWaitEstimate, now: number) => ({
  deadline: now + minutes * MINUTE_MS,
  stages,
});

export const spendWaitMinutesLeft = (deadline: number, now: number): number =>
  Math.max(1, Math.ceil((deadline - now) / MINUTE_MS));
