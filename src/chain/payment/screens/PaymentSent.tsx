/*
 * Shows the receipt of a payment from the route's params alone: amount, addresses, date, txid and
 * fee. The status picks between two looks, submitted or still processing. On success, the page
 * also makes the app forget the stored plain payment with that txid and offers to save the
 * recipient as a contact. Nothing here follows the transaction, so a receipt that opens as pending
 * stays that way unless the params change.
 */
import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect } from "react";
import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { formatKelv, SUB_UNIT_DIGITS } from "@/base/amounts/kelv";
import { THRESHOLD_HEIGHT_DEVICE } from "@/base/config/constants";
import { formatTxDateTime } from "@/base/dates/txDateTime";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { PostTransferSaveContact } from "@/contacts/PostTransferSaveContact";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { LineIcon } from "@/ui/icons/LineIcon";
import { dismissOnDrag } from "@/ui/keyboard/dismissOnDrag";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { ResultAlert } from "@/ui/loading/ResultAlert";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { leavePayment } from "../confirm/presentPaymentSent";
import { forgetPlainPayment } from "../usePlainPaymentStore";
import type { PaymentRoutes } from "./routes";

/**
 * Only a missing fee gives an empty text. A fee of "0" is still formatted, so that a free payment
 * can be told from an unknown fee.
 */
const feeText = (fee: string | undefined) => (fee === undefined ? "" : `${formatKelv(fee)} KELV`);

/** The result page of a payment on the main chain. Also shown if the outcome isn't known yet. */
export function PaymentSent() {
  const { params } = useRoute<RouteProp<PaymentRoutes, "paymentSent">>();
  const { t, language } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const bottomPadding = useBottomCtaPadding();
  // The keyboard's height is added to the bottom padding of the content, so that the last fields
  // can be scrolled above the keyboard.
  const { formScroll, keyboardHeight } = useFormScroll();
  const { amountSend, txId, returnTo, recipientChainType, toAddress } = params;
  // Every status but SUCCESS is shown as still processing, even an error. Callers must show a
  // payment that is known to have failed somewhere else.
  const isSuccess = params.status === TaskExecutionState.SUCCESS;
  const strong = { color: colorScheme.lightestGray };
  // A receipt must show the full amount, down to the last digit.
  const paid = amountSend === undefined ? "" : formatKelv(amountSend, SUB_UNIT_DIGITS);
  // `displayAmount` is shown exactly as passed, and its unit comes from `displaySymbol`. Payments
  // in another asset need both, because each falls back to KELV on its own: without
  // `displaySymbol`, an amount of 5 in a token would read "5 KELV".
  const amount = params.displayAmount ?? paid;

  // Stays undefined while the outcome is unknown, so the stored payment isn't forgotten before the
  // page can report success.
  const seen = isSuccess ? txId : undefined;
  useEffect(() => {
    if (seen) void forgetPlainPayment(seen);
  }, [seen]);

  // Saves space on short screens, so that users notice that there's more below the details.
  const isShortScreen = useWindowDimensions().height < THRESHOLD_HEIGHT_DEVICE;
  // Waits for the next frame, since the part that was just revealed may not be laid out yet and
  // scrolling at once would stop at the old end. The ref can be empty by then if the user has
  // left.
  const showEnd = () => requestAnimationFrame(() => formScroll.ref.current?.scrollToEnd());
  // Goes back if there's a screen below this one. If the receipt is the only screen in its stack,
  // there's nothing to go back to, and `leavePayment` has to find the way with `returnTo`.
  const leave = () => {
    if (navigation.canGoBack()) navigation.goBack();
    else leavePayment(navigation, returnTo);
  };
  // The button sits outside the scroll view, so it stays visible however long the content gets.
  // Saving a contact is offered only after a success and only if the recipient's chain type is
  // known. Without a txid, the row shows "-".
  return (
    <View style={styles.screen}>
      <ScrollView
        {...formScroll}
        keyboardDismissMode={dismissOnDrag}
        contentContainerStyle={[
          styles.content,
          isShortScreen && styles.compact,
          { paddingBottom: SCREEN_PADDING + keyboardHeight },
        ]}
      >
        <ResultHeader isSuccess={isSuccess} />
        <Text style={[styles.amount, strong]}>
          {amount}
          <Text style={[styles.unit, strong]}> {params.displaySymbol ?? "KELV"}</Text>
        </Text>
        <SummaryCard>
          <SummaryRow
            mono
            label={t("send.from")}
            value={truncateWalletAddress(params.fromAddress, 8, 6)}
          />
          <SummaryRow mono label={t("send.to")} value={truncateWalletAddress(toAddress, 8, 6)} />
          <SummaryRow
            label={t("send.transferDate")}
            value={formatTxDateTime({ date: params.timestamp, lng: language })}
          />
          <SummaryRow
            mono
            label={t("transactionDetails.TXID")}
            value={txId ? truncateWalletAddress(txId, 8, 4) : "-"}
            copyValue={txId}
          />
          <SummaryRow
            label={t("transactionSummary.gasFee")}
            value={params.displayGasFee ?? feeText(params.gasFee)}
          />
        </SummaryCard>
        {isSuccess && recipientChainType && toAddress && (
          <PostTransferSaveContact
            address={toAddress}
            chainType={recipientChainType}
            networkMode={params.networkMode}
            onReveal={showEnd}
          />
        )}
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        <Button onPress={leave}>{t("send.backToHome")}</Button>
      </View>
    </View>
  );
}

/**
 * Green with a check mark for a submitted payment, blue with a clock for one whose outcome is
 * open. The subtitle is the same for both, because even a success only means that the transaction
 * was submitted, and the history has the later status.
 */
function ResultHeader({ isSuccess }: { isSuccess: boolean }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const strong = { color: colorScheme.lightestGray };
  return (
    <ResultAlert style={styles.header}>
      <View
        style={[
          styles.badge,
          {
            backgroundColor: isSuccess ? AppColors.bgGreenTransparent : AppColors.bgBlueTransparent,
          },
        ]}
      >
        <LineIcon
          name={isSuccess ? "checkCircle" : "clock"}
          size={40}
          color={isSuccess ? AppColors.amountReceive : colorScheme.primary}
        />
      </View>
      <Text role="heading" style={[styles.title, strong]}>
        {t(isSuccess ? "send.transactionSubmitted" : "send.transactionStillUnderProcessing")}
      </Text>
      <Text style={[styles.subtitle, strong]}>
        {t("send.pleaseCheckTheStatusLaterInTransactionHistory")}
      </Text>
    </ResultAlert>
  );
}

/**
 * `compact` is applied after `content` and replaces its gap of 24 with 8 and its top padding with
 * 0. The bottom padding isn't set here, since it depends on the keyboard. The badge's radius is
 * half its width, which makes it a circle.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { padding: SCREEN_PADDING, gap: 24 },
  compact: { paddingTop: 0, gap: 8 },
  header: { alignItems: "center", gap: 8 },
  badge: {
    width: 72,
    height: 72,
    marginBottom: 8,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 36,
  },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 20, lineHeight: 28, textAlign: "center" },
  subtitle: {
    fontFamily: "Manrope_500",
    fontSize: 13,
    lineHeight: 20,
    textAlign: "center",
    opacity: 0.7,
  },
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 32, lineHeight: 42, textAlign: "center" },
  unit: { fontFamily: "SpaceGrotesk_500", fontSize: 18, opacity: 0.7 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
});
