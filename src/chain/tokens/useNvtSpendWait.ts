import { useEffect, useState, useSyncExternalStore } from "react";
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useGetSummary } from "../node/chainQueries";
import { useAutoConsolidatedIdentifiers } from "../payment/outputs/autoConsolidated";
import {
  spendWaitKey,
  useToviConsolidationActivityStore,
} from "../payment/outputs/useToviConsolidationActivityStore";
import { isBeingSplit, useUtxoSplitJobStore } from "../payment/outputs/useUtxoSplitJobStore";
import {
  estimateNvtSpendWait,
  freezeNvtSpendWait,
  hasSpendableGap,
  isKelvSpendWait,
  spendWaitFullAmountSubUnit,
  spendWaitMinutesLeft,
  type NvtSpendWaitEstimate,
  type SpendWaitItem,
} from "./spendWait";

const SPEND_WAIT_TICK_MS = 15_000;

function onTick(listener: () => void) {
  const timer = setInterval(listener, SPEND_WAIT_TICK_MS);
  return () => clearInterval(timer);
}

/** 0 once the deadline has passed. */
const minutesUntil = (deadline: number): number =>
  Date.now() < deadline ? spendWaitMinutesLeft(deadline, Date.now()) : 0;

type NvtSpendWaitView = {
  /** Undefined until the average block time is known. */
  minutes: number | undefined;
  stages: number;
  /** What can be spent after the wait. */
  fullAmountSubUnit: string;
};

/**
 * Roughly how long until the full balance can be spent. Undefined if there's nothing to wait for. The deadline is set
 * once and shared by all screens, so that the minutes only count down.
 */
export function useNvtSpendWait(
  nvt: SpendWaitItem | undefined,
  feeSubUnit?: DecimalInput,
): NvtSpendWaitView | undefined {
  const accountAddress = useCurrentAccount()?.shortAddress ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const merged = useAutoConsolidatedIdentifiers();
  const { spendWaits, lastStage, startSpendWait, clearSpendWait } =
    useToviConsolidationActivityStore();

  const isKelv = !!nvt && isKelvSpendWait(nvt);
  const isSplit = useUtxoSplitJobStore(
    ({ job }) =>
      !!nvt && isBeingSplit(job, { networkMode, accountAddress, identifier: nvt.identifier }),
  );
  const autoConsolidates = isKelv || (!!nvt && merged.includes(nvt.identifier) && !isSplit);
  const hasGap = hasSpendableGap(nvt?.txMaxSpendable, nvt?.totalBalance);
  const isPending = bn(nvt?.pendingBalance).gt(0);
  const isActive = autoConsolidates && (isKelv ? hasGap && isPending : hasGap || isPending);

  const { data: summary } = useGetSummary(isActive);
  const avgBlockTimeSec = summary?.payload.avgBlockTimeLast1k;
  const isPaceKnown = !!avgBlockTimeSec && avgBlockTimeSec > 0;

  const isOwnStage =
    lastStage?.identifier === nvt?.identifier &&
    lastStage?.accountAddress === accountAddress &&
    lastStage.networkMode === networkMode;
  const stageSentAt = isOwnStage ? lastStage?.sentAt : undefined;
  const estimate =
    nvt && isActive
      ? estimateNvtSpendWait({ nvt, avgBlockTimeSec, autoConsolidates, feeSubUnit, stageSentAt })
      : undefined;

  const key =
    nvt && accountAddress ? spendWaitKey(networkMode, accountAddress, nvt.identifier) : "";
  const frozen = spendWaits[key];
  const minutesLeft = useSyncExternalStore(onTick, () =>
    frozen ? minutesUntil(frozen.deadline) : 0,
  );
  const isOver = !!frozen && minutesLeft === 0;

  // Between two merges, it may briefly look as if there were nothing to wait for. Keep showing the last estimate
  // meanwhile.
  const [remembered, setRemembered] = useState<NvtSpendWaitEstimate>();
  const shown = isActive ? (estimate ?? (isOver ? undefined : remembered)) : undefined;
  if (shown?.minutes !== remembered?.minutes || shown?.stages !== remembered?.stages) {
    setRemembered(shown);
  }

  const isFixed = minutesLeft > 0;
  const { minutes, stages } = estimate ?? {};
  useEffect(() => {
    if (!key) return;
    if (!isActive) clearSpendWait(key);
    else if (!isFixed && minutes !== undefined && stages !== undefined && isPaceKnown) {
      startSpendWait(key, freezeNvtSpendWait({ minutes, stages }, Date.now()));
    }
  }, [key, isActive, isFixed, minutes, stages, isPaceKnown, startSpendWait, clearSpendWait]);

  const fullAmountSubUnit = nvt && isActive && spendWaitFullAmountSubUnit(nvt, feeSubUnit);
  if (!fullAmountSubUnit) return undefined;
  if (frozen && isFixed) {
    return { minutes: minutesLeft, stages: frozen.stages, fullAmountSubUnit };
  }
  return {
    minutes: isPaceKnown ? shown?.minutes : undefined,
    stages: shown?.stages ?? 0,
    fullAmountSubUnit,
  };
}
