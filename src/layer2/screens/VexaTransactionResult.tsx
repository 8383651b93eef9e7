import { useRoute, type RouteProp } from "@react-navigation/native";
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { formatNumber } from "@/base/amounts/formatNumber";
import { timeLeft } from "@/base/async/timeLeft";
import { API_SEND_TRANSACTION_MAX_TIMEOUT } from "@/base/config/constants";
import { formatTxDateTime } from "@/base/dates/txDateTime";
import { TaskExecutionState } from "@/base/failures/taskExecutionState";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { PostTransferSaveContact } from "@/contacts/PostTransferSaveContact";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { SendLoadingModal } from "@/ui/loading/SendLoadingModal";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { useGoHome } from "@/ui/parts/useGoHome";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import type { VexaReceipt } from "../chain/receipt";
import { coinsOfWei } from "../history/vexaRow";
import type { VexaTransactionResultParams } from "../send/vexaTransfer";
import type { VexaRoutes } from "./routes";

/** What has become of a payment on the layer-2 chain. */
export function VexaTransactionResult() {
  const { params } = useRoute<RouteProp<VexaRoutes, "vexaTransactionStatus">>();
  return <Content key={`${params.networkMode}:${params.txHash}`} {...params} />;
}

const CHANGED = [
  QUERY_KEYS.VEXA_ACCOUNT,
  QUERY_KEYS.VEXA_TRANSACTIONS,
  QUERY_KEYS.VEXA_TOKEN_BALANCES,
  QUERY_KEYS.VEXA_TOKEN_TRANSFERS,
];

/** The receipt, as soon as there is one, for as long as the screen stands. */
function useReceipt({ txHash: hash, networkMode }: VexaTransactionResultParams) {
  const cache = useQueryClient();
  const [receipt, setReceipt] = useState<VexaReceipt>();
  const take = useEffectEvent((found: VexaReceipt) => {
    setReceipt(found);
    for (const name of CHANGED) void cache.invalidateQueries({ queryKey: [name] });
  });
  useEffect(() => {
    const end = new AbortController();
    void (async () => {
      const { waitForVexaReceipt } = await import("../chain/receipt");
      take(await waitForVexaReceipt({ hash, networkMode }, end.signal));
    })().catch(() => undefined);
    return () => end.abort();
  }, [hash, networkMode]);
  return receipt;
}

/** Nobody is kept waiting for longer. */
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

function Result({ receipt, toAddress, networkMode, ...params }: ResultProps) {
  const { t, language } = useTranslation("vexa");
  const { colorScheme } = useColorMode();
  const goHome = useGoHome();
  const bottomPadding = useBottomCtaPadding();
  const { formScroll, keyboardHeight } = useFormScroll();
  const { txHash, nativeSymbol } = params;
  const strong = { color: colorScheme.lightestGray };
  const isSuccess = receipt?.status === "success";
  const fee = isSuccess
    ? `${coinsOfWei(String(receipt.fee))} ${nativeSymbol}`
    : params.estimatedFee;
  const showEnd = () => requestAnimationFrame(() => formScroll.ref.current?.scrollToEnd());
  return (
    <View style={styles.screen}>
      <ScrollView
        {...formScroll}
        contentContainerStyle={[styles.content, { paddingBottom: SCREEN_PADDING + keyboardHeight }]}
      >
        <Outcome status={receipt?.status} />
        <Text style={[styles.amount, strong]}>
          {formatNumber(params.amount)}
          <Text style={[styles.unit, strong]}> {params.assetSymbol}</Text>
        </Text>
        <SummaryCard>
          <SummaryRow
            mono
            label={t("transactionResult.from")}
            value={truncateWalletAddress(params.fromAddress, 8, 6)}
          />
          <SummaryRow
            mono
            label={t("transactionResult.to")}
            value={truncateWalletAddress(toAddress, 8, 6)}
          />
          <SummaryRow
            label={t("transactionResult.transferDate")}
            value={formatTxDateTime({ date: params.timestamp, lng: language })}
          />
          <SummaryRow
            mono
            label={t("transactionResult.txid")}
            value={truncateWalletAddress(txHash, 8, 4)}
            copyValue={txHash}
          />
          <SummaryRow label={t("transactionResult.fee")} value={fee} />
        </SummaryCard>
        {isSuccess && (
          <PostTransferSaveContact
            address={toAddress}
            chainType="VEXA"
            networkMode={networkMode}
            onReveal={showEnd}
          />
        )}
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        <Button onPress={() => goHome("vexa")}>{t("transactionResult.backToWallet")}</Button>
      </View>
    </View>
  );
}

const OUTCOMES = {
  success: {
    icon: "checkCircle",
    color: AppColors.amountReceive,
    ground: AppColors.bgGreenTransparent,
    title: "vexa:transactionResult.success",
    text: "vexa:transactionResult.checkLater",
  },
  reverted: {
    icon: "closeCircle",
    color: AppColors.redPrimary,
    ground: AppColors.bgRedTransparent,
    title: "vexa:transactionResult.failed",
    text: undefined,
  },
  unknown: {
    icon: "clock",
    color: AppColors.primary,
    ground: AppColors.bgBlueTransparent,
    title: "wallet:sendProgress.receiptUnknownTitle",
    text: "wallet:sendProgress.receiptUnknownDescription",
  },
} as const;

function Outcome({ status = "unknown" }: { status: keyof typeof OUTCOMES | undefined }) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const { icon, color, ground, title, text } = OUTCOMES[status];
  return (
    <View role="alert" style={styles.header}>
      <View style={[styles.badge, { backgroundColor: ground }]}>
        <LineIcon name={icon} size={32} color={color} />
      </View>
      <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {t(title)}
      </Text>
      <Text variant="body" style={styles.text}>
        {text ? t(text) : status}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { gap: 20, padding: SCREEN_PADDING },
  header: { alignItems: "center", gap: 8 },
  badge: {
    width: 56,
    height: 56,
    marginBottom: 8,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 28,
  },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 20, lineHeight: 28, textAlign: "center" },
  text: { textAlign: "center" },
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 32, lineHeight: 42, textAlign: "center" },
  unit: { fontFamily: "SpaceGrotesk_500", fontSize: 18, opacity: 0.6 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
});
