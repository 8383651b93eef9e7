import { useRoute, type RouteProp } from "@react-navigation/native";
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useState } from "react";
import { timeLeft } from "@/base/async/timeLeft";
import { API_SEND_TRANSACTION_MAX_TIMEOUT } from "@/base/config/constants";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { useTranslation } from "@/i18n/useTranslation";
import { TransferResultPage } from "@/send/result/TransferResultPage";
import { SendLoadingModal } from "@/ui/loading/SendLoadingModal";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import type { VexaReceipt } from "../chain/receipt";
import { coinsOfWei } from "../history/vexaRow";
import type { VexaTransactionResultParams } from "../send/vexaTransfer";
import type { VexaRoutes } from "./routes";

/** The outcome of a payment on the layer-2 chain. */
export function VexaTransactionResult() {
  const { params } = useRoute<RouteProp<VexaRoutes, "vexaTransactionStatus">>();
  return <Content key={`${params.networkMode}:${params.txHash}`} {...params} />;
}

const CHANGED_QUERIES = [
  QUERY_KEYS.VEXA_ACCOUNT,
  QUERY_KEYS.VEXA_TRANSACTIONS,
  QUERY_KEYS.VEXA_TOKEN_BALANCES,
  QUERY_KEYS.VEXA_TOKEN_TRANSFERS,
];

/** The transaction's receipt, once there is one. Stops waiting when the screen is closed. */
function useReceipt({ txHash: hash, networkMode }: VexaTransactionResultParams) {
  const cache = useQueryClient();
  const [receipt, setReceipt] = useState<VexaReceipt>();
  const take = useEffectEvent((found: VexaReceipt) => {
    setReceipt(found);
    for (const name of CHANGED_QUERIES) void cache.invalidateQueries({ queryKey: [name] });
  });
  useEffect(() => {
    const controller = new AbortController();
    void (async () => {
      const { waitForVexaReceipt } = await import("../chain/receipt");
      take(await waitForVexaReceipt({ hash, networkMode }, controller.signal));
    })().catch(() => undefined);
    return () => controller.abort();
  }, [hash, networkMode]);
  return receipt;
}

/** True once the user has waited so long that the result is shown even without a receipt. */
function useIsOverdue(): boolean {
  const [since] = useState(Date.now);
  const [isOverdue, setIsOverdue] = useState(false);
  useEffect(() => {
    const rest = timeLeft(API_SEND_TRANSACTION_MAX_TIMEOUT, since);
    const timer = setTimeout(() => setIsOverdue(true), rest);
    return () => clearTimeout(timer);
  }, [since]);
  return isOverdue;
}

const LOGO = <TokenIcon symbol="VEXA" size={56} />;

function Content(params: VexaTransactionResultParams) {
  const { t } = useTranslation("wallet");
  const receipt = useReceipt(params);
  const isOverdue = useIsOverdue();
  const [isShown, setIsShown] = useState(false);
  const hasFailed = receipt?.status === "reverted";
  if (hasFailed || isShown || isOverdue) return <Result {...params} receipt={receipt} />;
  const title = t("sendProgress.confirmingTitle");
  return (
    <SendLoadingModal
      isOpen
      statusAPI={receipt ? TaskExecutionState.SUCCESS : TaskExecutionState.PENDING}
      loadingText={title}
      errorText=""
      onClose={() => undefined}
      pendingIcon={LOGO}
      stageProgress={{
        stages: [{ key: "confirm", label: t("sendProgress.confirming"), title }],
        currentStep: 0,
        subtitle: t("sendProgress.keepAppOpen"),
      }}
      onSuccessComplete={() => setIsShown(true)}
    />
  );
}

type ResultProps = VexaTransactionResultParams & { receipt: VexaReceipt | undefined };

function Result({ receipt, ...transfer }: ResultProps) {
  const { t } = useTranslation();
  const goHome = useGoHome();
  const { networkMode, estimatedFee, nativeSymbol } = transfer;
  const isSuccess = receipt?.status === "success";
  const { title, description, ...style } = OUTCOMES[receipt?.status ?? "unknown"];
  return (
    <TransferResultPage
      wallet="vexa"
      outcome={{
        ...style,
        title: t(title),
        description: description ? t(description) : receipt?.status,
        isReason: !description,
      }}
      transfer={transfer}
      fee={isSuccess ? `${coinsOfWei(String(receipt.fee))} ${nativeSymbol}` : estimatedFee}
      saveTo={isSuccess ? { chainType: "VEXA", networkMode } : undefined}
      onLeave={() => goHome("vexa")}
    />
  );
}

const OUTCOMES = {
  success: {
    icon: "checkCircle",
    tone: "good",
    title: "vexa:transactionResult.success",
    description: "vexa:transactionResult.checkLater",
  },
  reverted: {
    icon: "closeCircle",
    tone: "bad",
    title: "vexa:transactionResult.failed",
    description: undefined,
  },
  unknown: {
    icon: "clock",
    tone: "waiting",
    title: "wallet:sendProgress.receiptUnknownTitle",
    description: "wallet:sendProgress.receiptUnknownDescription",
  },
} as const;
