// When the whole of a balance can be spent again. What comes back as change or out of a merge waits for a few
// blocks, and each merge that is still to come makes its outputs wait once more.
import { bn, type Decimal, type DecimalInput } from "@/base/amounts/decimal";
import type { SubUnits } from "@/base/amounts/kelv";
import { API_REFETCH_INTERVAL, DIVIDE_AMOUNT } from "@/base/config/constants";
import type { CurrentStatus } from "../accounts/currentStatus";
import {
  planToviConsolidation,
  toviSupportsSponsoredConsolidation,
} from "../payment/outputs/consolidationPlan";
import type { NvtItem } from "./tokenClient";

/** Blocks until an output can be spent. */
const BLOCK_NUM_PER_RING_GROUP = 3;
/** For as long as the chain doesn't tell its pace. */
const FALLBACK_KELV_BLOCK_TIME_SEC = 200;
const UTXO_ROUND_SEND_SEC = 8;
/** Before a merge begins, the balance is looked at once more. */
export const CONSOLIDATION_CONFIRM_RECHECK_MS = 10_000;
const POLL_INTERVAL_SEC = API_REFETCH_INTERVAL / 1000;
const MINUTE_MS = 60_000;

const KELV = "KELV";

/** KELV waits like any token; its figures are those of the account's status. */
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

/** How long one stage of so many transactions takes until its results can be spent. */
export const utxoStageSec = (blockTimeSec: number, rounds = 0): number =>
  POLL_INTERVAL_SEC / 2 +
  CONSOLIDATION_CONFIRM_RECHECK_MS / 1000 +
  rounds * UTXO_ROUND_SEND_SEC +
  BLOCK_NUM_PER_RING_GROUP * blockTimeSec;

const finite = (value: Decimal): Decimal | undefined => (value.isFinite() ? value : undefined);

/** What can be spent in the end; nothing when the fee takes it all. */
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

/** Nothing when all of it can be spent already, and when nobody is going to make it so. */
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
