/*
 * Shows what a purchase will cost and yield, then takes the user through confirming, waiting and
 * paying on one screen. The route params and the terms derived from them feed both the summary and
 * the checkout hook. Continue only opens a drawer; confirming there runs the checkout, whose state
 * in turn drives the loading modal, its error view and the payment sheet. Leaving the payment
 * sheet goes back one screen, while moving on to the orders replaces this one, so that going back
 * from the orders doesn't return to a purchase already made.
 */
import { StackActions, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useState } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { formatNumber } from "@/base/amounts/formatNumber";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { LoadingModal } from "@/ui/loading/LoadingModal";
import { PAGE_COLUMN, SCREEN_PADDING, TOUCH_SIZE } from "@/ui/measures/measures";
import { ConfirmTransactionDrawer } from "@/ui/summary/ConfirmTransactionDrawer";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryDualHero } from "@/ui/summary/SummaryDualHero";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { isNVT } from "../assetMeta";
import { payOrderFailureTexts } from "../payOrderErrors";
import { PaymentSheet } from "./PaymentSheet";
import type { BuyRoutes } from "./routes";
import { useKavoCheckout } from "./useKavoCheckout";
import { useLeaveIfUnsold } from "./useLeaveIfUnsold";
import { usePurchaseTerms } from "./usePurchaseTerms";

/** The summary of a purchase. The order is created when the user confirms it. */
export function KavoConfirmation() {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const bottomPadding = useBottomCtaPadding();
  const { params } = useRoute<RouteProp<BuyRoutes, "kavoConfirmation">>();
  const terms = usePurchaseTerms(params);
  const { asset, meta, currency, unit, isBlocked } = terms;
  // Controls the drawer alone. Both Continue and the drawer's confirm button are disabled by
  // `isBlocked`, because the terms can become blocked while the drawer is already open.
  const [isConfirming, setIsConfirming] = useState(false);
  // Gets the same `params` and `terms` that the summary below renders, so both work from one set
  // of values.
  const flow = useKavoCheckout(params, terms);
  // True only while nothing is running, no failure is on display and no order has come back. A
  // dismissed failure makes the screen idle again if the flow then clears `failure`.
  const isIdle = !flow.isProcessing && flow.failure === undefined && flow.order === undefined;
  // Being unsold counts only while idle. Without the `isIdle` part, an asset withdrawn in the
  // middle of a checkout would also pass true here, at a time when the user still needs the
  // progress, the error or the payment details.
  useLeaveIfUnsold(terms.isUnsold && isIdle);
  // Must stay below every hook call, since React needs the same hooks in the same order on each
  // render. It also narrows `asset` and `meta`, which the rest of the render uses without further
  // checks.
  if (!asset || !meta) {
    return (
      <View style={styles.waiting}>
        <LoadingIndicator size="large" />
      </View>
    );
  }

  const payText = formatNumber(terms.payAmount);
  const receiveText = formatNumber(params.receiveAmount);
  // Rounds to the nearest minute, with halves going up: 90 seconds gives floor(1.5 + 0.5) = 2,
  // while 89 seconds gives floor(1.98) = 1. Anything under 30 seconds shows as 0. The details card
  // and the drawer's note share this number.
  const minutes = Math.floor(params.validityInSeconds / 60 + 0.5);
  // Built once and placed in both the details card and the drawer, so the two can't show different
  // fees. When there is no fee the value is `false`, which React renders as nothing; a fee that is
  // defined but zero or empty still gets its row.
  const feeRow = terms.serviceFee !== undefined && (
    <SummaryRow label={t("txSummary.serviceFee")} value={terms.serviceFee} />
  );
  // Stays undefined without a failure, and the loading modal relies on that to decide whether it
  // is open.
  const failure = flow.failure === undefined ? undefined : payOrderFailureTexts(t, flow.failure);
  // The modal is open while processing or after a failure, and processing wins if both hold, so a
  // retry shows as pending rather than as the old error. The countdown is tested with `> 0`
  // because a bare 0 would reach React as a child to render. The balance is compared with
  // undefined for a similar reason: a balance of 0 should still be listed beside the in-app wallet
  // tag.
  return (
    <View style={styles.screen}>
      <ScrollView contentContainerStyle={styles.content}>
        <SummaryDualHero
          top={{
            label: t("txSummary.youPay"),
            amount: payText,
            unit,
            iconSymbol: unit,
            chain: currency?.chainId,
            showChainBadge: true,
          }}
          bottom={{
            label: t("txSummary.youReceiveEstimated"),
            amount: receiveText,
            unit: meta.displaySymbol,
            iconSymbol: isNVT(asset) ? asset.symbol : asset.id,
            nvtIdentifier: isNVT(asset) ? asset.id : undefined,
            receive: true,
          }}
        />
        {!terms.isSupported && <FieldMessage>{t("swap.tokenNotSupportEth")}</FieldMessage>}
        {terms.problem && <FieldMessage>{t(terms.problem.key, terms.problem.values)}</FieldMessage>}
        {currency && (
          <SummaryCard
            headerRight={
              <Pressable
                role="button"
                onPress={() => navigation.goBack()}
                style={({ pressed }) => [styles.change, pressed && styles.pressed]}
              >
                <Text style={[styles.changeText, { color: colorScheme.lightBlue }]}>
                  {t("swap.change")}
                </Text>
              </Pressable>
            }
          >
            <SummaryRow
              label={t("swap.payWith")}
              value={[currency.symbol, currency.chainName].filter(Boolean).join(" · ")}
              subValue={
                params.selectedSource === "qr"
                  ? t("swap.externalWalletTag")
                  : [
                      t("swap.inAppWalletTag"),
                      terms.balance !== undefined && `${terms.balance} ${unit}`,
                    ]
                      .filter(Boolean)
                      .join(" · ")
              }
            />
          </SummaryCard>
        )}
        <SummaryCard label={t("txSummary.details")}>
          <SummaryRow
            label={t("swap.rate")}
            value={terms.rateText}
            subValue={t("txSummary.feeMayVary")}
          />
          {feeRow}
          <SummaryRow
            mono
            label={t("txSummary.receivingAddress")}
            value={truncateWalletAddress(params.recipient, 8, 6)}
            copyValue={params.recipient}
          />
          <SummaryRow
            label={t("txSummary.orderValidFor")}
            value={t("txSummary.minutesValue", { minutes })}
          />
        </SummaryCard>
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        <Button disabled={isBlocked} onPress={() => setIsConfirming(true)}>
          {t("common:continue")}
        </Button>
      </View>

      <ConfirmTransactionDrawer
        visible={isConfirming}
        onClose={() => setIsConfirming(false)}
        onConfirm={() => void flow.run()}
        confirmDisabled={isBlocked}
        note={t("txSummary.orderNote", { minutes })}
      >
        <SummaryRow emphasized label={t("txSummary.youPay")} value={`${payText} ${unit}`} />
        <SummaryRow
          label={t("txSummary.youReceiveEstimated")}
          value={`${receiveText} ${meta.displaySymbol}`}
        />
        {feeRow}
      </ConfirmTransactionDrawer>
      <LoadingModal
        isOpen={flow.isProcessing || failure !== undefined}
        statusAPI={flow.isProcessing ? TaskExecutionState.PENDING : TaskExecutionState.ERROR}
        loadingText={`${t("swap.Processing")} ...`}
        bottomContent={
          flow.secondsLeft > 0 && (
            <Text style={styles.seconds}>{t("swap.timeLeft", { time: flow.secondsLeft })}</Text>
          )
        }
        errorText={failure?.text}
        errorSubText={failure?.kind}
        bottomContentError={
          <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
            <Button onPress={flow.dismissFailure}>{t("swap.close")}</Button>
          </View>
        }
        onBack={flow.dismissFailure}
        onClose={flow.dismissFailure}
      />
      <PaymentSheet
        order={flow.order}
        asset={asset}
        onLeave={() => navigation.goBack()}
        onOrders={() => navigation.dispatch(StackActions.replace("kavoOrders"))}
      />
    </View>
  );
}

/**
 * The negative margins on `change` let the link keep its full touch height while taking 20 points
 * less room in the card's header.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  waiting: { flex: 1, justifyContent: "center" },
  content: { padding: SCREEN_PADDING, gap: 12 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
  change: { minHeight: TOUCH_SIZE, justifyContent: "center", marginVertical: -10 },
  changeText: { fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
  pressed: { opacity: 0.6 },
  seconds: { color: "#f5f5f5", fontFamily: "Manrope", fontSize: 14, lineHeight: 20 },
});
