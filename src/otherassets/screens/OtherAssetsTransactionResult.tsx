import { useIsFocused, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, useEffectEvent, useLayoutEffect } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { formatNumber } from "@/base/amounts/formatNumber";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { formatTxDateTime } from "@/base/dates/txDateTime";
import { getTronFailureMessage } from "@/base/failures/tronFailure";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { chainTypeForOtherAssetsNetwork } from "@/contacts/chains";
import { PostTransferSaveContact } from "@/contacts/PostTransferSaveContact";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { HeaderBackButton } from "@/ui/header/HeaderBackButton";
import { headerTint } from "@/ui/header/headerStyle";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { useGoHome } from "@/ui/parts/useGoHome";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { wholeUnits } from "../assets/units";
import type { OtherAssetsTxOutcome } from "../chains/records";
import { refreshHistoryOf } from "../history/loadHistory";
import { useTransferOutcome } from "../history/useTransferOutcome";
import {
  type OtherAssetsTransactionResultParams,
  useOtherAssetsLocalTxStore,
} from "../store/useOtherAssetsLocalTxStore";
import { useOtherAssetsSendFlowStore } from "../store/useOtherAssetsSendFlowStore";
import { outcomeWords } from "./outcomeWords";
import type { OtherAssetsRoutes } from "./routes";

/** Follows a sent transfer until its chain has decided. */
export function OtherAssetsTransactionResult() {
  const { params } = useRoute<RouteProp<OtherAssetsRoutes, "otherAssetsTransactionStatus">>();
  const { networkMode, network, txHash } = params;
  return (
    <OtherAssetsTransactionResultContent key={`${networkMode}:${network}:${txHash}`} {...params} />
  );
}

const isOutputChain = (network: string) => network === "bitcoin" || network === "zcash";

function OtherAssetsTransactionResultContent(transfer: OtherAssetsTransactionResultParams) {
  const { network, networkMode, txHash, toAddress } = transfer;
  const { t, language } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  const isFocused = useIsFocused();
  const bottomPadding = useBottomCtaPadding();
  const { formScroll, keyboardHeight } = useFormScroll();
  const { outcome, hasFailed } = useTransferOutcome(transfer, isFocused);
  const status = hasFailed ? "unknown" : (outcome?.status ?? "pending");
  const shownHash = outcome?.txHash ?? txHash;
  const strong = { color: colorScheme.lightestGray };

  useSettledRecord(transfer, status);
  useProgressPage(network, status, isFocused);
  const leave = useLeave(transfer);
  return (
    <View style={styles.screen}>
      <ScrollView
        {...formScroll}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.content, { paddingBottom: SCREEN_PADDING + keyboardHeight }]}
      >
        <OutcomeHeader
          status={status}
          network={network}
          reason={outcome?.reason}
          isUnreachable={hasFailed || !!outcome?.rpcUnavailable}
        />
        <Text style={[styles.amount, strong]}>
          {formatNumber(transfer.amount)}
          <Text style={[styles.unit, strong]}> {transfer.assetSymbol}</Text>
        </Text>
        <SummaryCard>
          <SummaryRow
            mono
            label={t("transactionResult.from")}
            value={truncateWalletAddress(transfer.fromAddress, 8, 6)}
          />
          <SummaryRow
            mono
            label={t("transactionResult.to")}
            value={truncateWalletAddress(toAddress, 8, 6)}
          />
          <SummaryRow
            label={t("transactionResult.transferDate")}
            value={formatTxDateTime({ date: transfer.timestamp, lng: language })}
          />
          <SummaryRow
            mono
            label={t("transactionResult.txid")}
            value={truncateWalletAddress(shownHash, 8, 4)}
            copyValue={shownHash}
          />
          <SummaryRow label={t("transactionResult.fee")} value={feeOf(transfer, outcome)} />
        </SummaryCard>
        {(status === "confirmed" || (status === "pending" && isOutputChain(network))) && (
          <PostTransferSaveContact
            address={toAddress}
            chainType={chainTypeForOtherAssetsNetwork(network)}
            networkMode={networkMode}
            onReveal={() => requestAnimationFrame(() => formScroll.ref.current?.scrollToEnd())}
          />
        )}
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        <Button onPress={leave}>{t("transactionResult.backToWallet")}</Button>
      </View>
    </View>
  );
}

/** What was paid, once the chain tells it. A relay's price was paid in the token and stays. */
function feeOf(
  { network, estimatedFee, gaslessFee, nativeSymbol }: OtherAssetsTransactionResultParams,
  outcome: OtherAssetsTxOutcome | undefined,
): string {
  if (gaslessFee || outcome?.status !== "confirmed") return estimatedFee;
  const { fee, gasUsed, effectiveGasPrice } = outcome;
  const paid =
    gasUsed !== undefined && effectiveGasPrice !== undefined ? gasUsed * effectiveGasPrice : fee;
  const coin = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(
    (one) => one.network === network && one.standard === "",
  );
  return paid === undefined
    ? estimatedFee
    : `${wholeUnits(paid, coin?.decimals)} ${nativeSymbol || coin?.symbol}`;
}

/** Brings the device's own record of the transfer up to date, and the history that will list it. */
function useSettledRecord(
  { network, networkMode, txHash }: OtherAssetsTransactionResultParams,
  status: OtherAssetsTxOutcome["status"],
): void {
  const accountName = useCurrentAccount()?.name;
  useEffect(() => {
    if (!accountName || status === "pending" || status === "unknown") return;
    useOtherAssetsLocalTxStore.getState().setLocalTxStatus(accountName, txHash, status);
    if (network === "tron" && status === "confirmed") {
      void refreshHistoryOf({ accountName, networkMode }, network);
    }
  }, [accountName, network, networkMode, txHash, status]);
}

/** The page of progress that lies over everything ends when there is something to see here. */
function useProgressPage(
  network: string,
  status: OtherAssetsTxOutcome["status"],
  isFocused: boolean,
): void {
  useEffect(() => {
    if (!isFocused || (status === "pending" && !isOutputChain(network))) return;
    const { markPendingCompleted, hidePending } = useOtherAssetsSendFlowStore.getState();
    if (status === "confirmed") markPendingCompleted(hidePending);
    else hidePending();
  }, [network, status, isFocused]);
  useEffect(() => () => useOtherAssetsSendFlowStore.getState().hidePending(), []);
}

/** Back to the history that it was opened from, or to the wallet: the form must not be met again. */
function useLeave({ openedFromHistory }: OtherAssetsTransactionResultParams): () => void {
  const navigation = useNavigation();
  const { colorMode } = useColorMode();
  const goHome = useGoHome();
  const leave = () => {
    if (openedFromHistory && navigation.canGoBack()) navigation.goBack();
    else goHome("otherAssets");
  };
  const leaveByHeader = useEffectEvent(leave);
  useLayoutEffect(() => {
    navigation.setOptions({
      headerLeft: () => (
        <HeaderBackButton tintColor={headerTint[colorMode]} onPress={() => leaveByHeader()} />
      ),
    });
  }, [navigation, colorMode]);
  return leave;
}

type HeaderProps = {
  status: OtherAssetsTxOutcome["status"];
  network: string;
  reason: string | undefined;
  isUnreachable: boolean;
};

function OutcomeHeader({ status, network, reason, isUnreachable }: HeaderProps) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const { titleKey, descriptionKey, icon, tone } = outcomeWords(status, network, isUnreachable);
  const isTronFailure = status === "reverted" && network === "tron";
  const strong = { color: colorScheme.lightestGray };
  const { color, ground } = TONES[tone];
  return (
    <View role="alert" style={styles.header}>
      <View style={[styles.disc, { backgroundColor: ground }]}>
        <LineIcon name={icon} size={32} color={color ?? colorScheme.primary} />
      </View>
      <Text role="heading" style={[styles.title, strong]}>
        {t(titleKey)}
      </Text>
      {isTronFailure ? (
        <Text style={[styles.description, { color: colorScheme.redPrimary }]}>
          {getTronFailureMessage(reason, t)}
        </Text>
      ) : (
        descriptionKey && (
          <Text style={[styles.description, styles.dimmed, strong]}>{t(descriptionKey)}</Text>
        )
      )}
    </View>
  );
}

const TONES = {
  good: { color: "#67A421", ground: AppColors.bgGreenTransparent },
  bad: { color: "#EF4444", ground: AppColors.bgRedTransparent },
  doubt: { color: AppColors.unconfirmStatus, ground: AppColors.bgYellowTransparent },
  waiting: { color: undefined, ground: "transparent" },
};

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { padding: SCREEN_PADDING, gap: 24 },
  header: { alignItems: "center", gap: 8 },
  disc: { width: 64, height: 64, alignItems: "center", justifyContent: "center", borderRadius: 32 },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 26, textAlign: "center" },
  description: {
    maxWidth: 340,
    fontFamily: "Manrope_500",
    fontSize: 13,
    lineHeight: 20,
    textAlign: "center",
  },
  dimmed: { opacity: 0.6 },
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 32, lineHeight: 42, textAlign: "center" },
  unit: { fontFamily: "SpaceGrotesk_500", fontSize: 18, opacity: 0.6 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
});
