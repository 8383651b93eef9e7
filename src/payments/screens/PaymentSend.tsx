/*
 * Shows a payment from a link or an order and opens the summary once it may be paid. PaymentSend
 * reads the route's parameters, Review draws them, and useReview decides what the footer says and
 * permits. A plain link is judged by plainLinkProblem, a checkout order by the merchant validation
 * and a QR order by the pcQr validation. Tokens also need their details, which give the scale of
 * the amount, and a balance check. Pressing the button runs the shop and balance validation again
 * before navigating, so the summary opens on the result of that press.
 */
import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { bn } from "@/base/amounts/decimal";
import { DIVIDE_AMOUNT } from "@/base/config/constants";
import { useColorMode } from "@/base/settings/useColorMode";
import { useGasFeeNoParams } from "@/chain/node/chainQueries";
import { MerchantPaymentRecoveryNotice } from "@/chain/payment/confirm/MerchantPaymentRecoveryNotice";
import type { PaymentOrder } from "@/chain/payment/confirm/orderPlugin";
import { getDefaultGasFee } from "@/chain/payment/feeRules";
import { usePaymentFlowGuard } from "@/chain/payment/usePaymentFlowGuard";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { usePaymentBalance } from "@/chain/tokens/usePaymentBalance";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { ensureCurrentServerConfig } from "@/user/accounts/currentServerConfig";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useMerchantPaymentRecovery } from "../checkout/useMerchantPaymentRecovery";
import { useMerchantPaymentValidation } from "../checkout/useMerchantPaymentValidation";
import { subUnitsOf } from "../paymentTransfer";
import { PcQrPaymentNotice } from "../pcQr/PcQrPaymentNotice";
import { usePcQrPaymentValidation } from "../pcQr/usePcQrPaymentValidation";
import { isOrderForOtherNetwork, plainLinkProblem } from "../review/plainLink";
import {
  kelvSummaryParams,
  reviewFee,
  tokenSummaryParams,
  type ReviewedPayment,
} from "../review/summaryParams";
import type { PaymentReviewRoutes } from "./routes";

type Request = PaymentReviewRoutes["paymentSend"];

/** Lets the user review a payment link or a shop's order. Orders are checked with the shop before the user can pay. */
export function PaymentSend() {
  const { params } = useRoute<RouteProp<PaymentReviewRoutes, "paymentSend">>();
  // A link that arrives while this screen is open reuses it. The key makes sure that nothing is left over from the old
  // order.
  return <Review key={JSON.stringify(params)} request={params} />;
}

/**
 * Legacy accounts get a warning in place of the footer, so they can neither confirm nor retry
 * here. The footer is also left out while either kind of recovery is shown, which keeps the user
 * from paying again beside the notice about an earlier payment.
 */
function Review({ request }: { request: Request }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const isLegacy = useIsLegacy();
  const review = useReview(request, isLegacy);
  const { recovery, resume, pcQrRecovery } = review;
  const bottomPadding = useBottomCtaPadding();

  return (
    <View style={styles.screen}>
      <ScrollView contentContainerStyle={styles.content}>
        {recovery && <MerchantPaymentRecoveryNotice recovery={recovery} onViewOrder={resume} />}
        <SummaryCard>
          <SummaryRow
            mono
            label={t("paymentSend.recipientLabel")}
            value={truncateWalletAddress(request.to)}
          />
          <SummaryRow
            emphasized
            label={t("paymentSend.amountLabel")}
            value={`${request.amount} ${review.symbol}`}
          />
          <SummaryRow
            label={t("paymentSend.orderLabel")}
            value={
              <Text numberOfLines={1} style={[styles.memo, { color: colorScheme.lightestGray }]}>
                {request.memo}
              </Text>
            }
          />
        </SummaryCard>
        {pcQrRecovery && <PcQrPaymentNotice record={pcQrRecovery} />}
        {isLegacy && <BalanceNotice tone="warning" message={t("paymentSend.legacyBlockMessage")} />}
      </ScrollView>
      {!isLegacy && !recovery && !pcQrRecovery && (
        <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
          <Footer {...review.footer} />
        </View>
      )}
    </View>
  );
}

/**
 * Leaving out onRetry hides the Retry button, while isChecking only disables it. The confirm
 * button depends on canConfirm alone, so the caller must include running checks in that.
 */
type FooterProps = {
  message?: string;
  onRetry?: () => unknown;
  caption: string;
  canConfirm: boolean;
  isChecking: boolean;
  onConfirm: () => unknown;
};

function Footer({ message, onRetry, caption, canConfirm, isChecking, onConfirm }: FooterProps) {
  const { t } = useTranslation("common");
  return (
    <>
      {!!message && <BalanceNotice tone="warning" message={message} />}
      {onRetry && (
        <Button color="ghost" disabled={isChecking} onPress={onRetry}>
          {t("retry")}
        </Button>
      )}
      <Button disabled={!canConfirm} onPress={onConfirm}>
        {caption}
      </Button>
    </>
  );
}

/** Combines the checks for plain links, QR orders, and orders from the checkout page. */
function useReview(request: Request, isLegacy: boolean) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { beginOperation } = usePaymentFlowGuard();
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const { to, amount, memo, identifier = "", merchantPayment, pcQrSession } = request;

  // A request without a token name is in KELV. Upper case makes "kelv" count as the coin too, not
  // as a token.
  const tokenName = request.tokenName?.toUpperCase() ?? "KELV";
  const isToken = tokenName !== "KELV";
  const item = useNVTDetail(identifier, isToken).data ?? undefined;
  const symbol = item?.symbol ?? tokenName;
  // The 1 only fills in until the token has loaded. Amounts worked out with it are wrong, so
  // whatever uses them has to wait for isLoaded. Once a scale of 100 is known, an amount of "1.5"
  // becomes "150" sub-units.
  const unitScale = isToken ? Number(item?.unitScale ?? 1) : DIVIDE_AMOUNT;
  const amountSubUnit = subUnitsOf(amount, unitScale) ?? "0";
  const isLoaded = !isToken || item !== undefined;
  const { data: gas } = useGasFeeNoParams();

  const isPlain = !merchantPayment && !pcQrSession;
  // Plain links are left out because plainLinkProblem tests their address itself and has its own
  // message for it.
  const isForOtherNetwork = !isPlain && isOrderForOtherNetwork(request, networkMode);
  // Passed to both shop validations. Before the token has loaded, they would compare the order
  // with an amount based on the wrong scale.
  const mayCheck = isLoaded && !isForOtherNetwork;

  const { recovery, resume } = useMerchantPaymentRecovery(merchantPayment);
  const merchant = useMerchantPaymentValidation(
    merchantPayment,
    {
      recipient: to,
      amountSubUnit: bn(amount).times(unitScale).toFixed(),
      unitScale,
      tokenName,
      identifier: request.identifier,
      memo,
    },
    mayCheck,
  );
  const token = item && { identifier: item.identifier, symbol: item.symbol, unitScale };
  const pcQr = usePcQrPaymentValidation(request, token, !isLegacy && mayCheck);
  const balance = usePaymentBalance(
    { identifier, unitScale, amountSubUnit, symbol },
    undefined,
    isToken && !isLegacy,
  );
  /** The problem with the balance when the user last pressed "Confirm" or "Retry". */
  const [balanceMessage, setBalanceMessage] = useState<string>();

  // The scale is withheld until the token has loaded, so that plainLinkProblem falls back to its
  // generous default. With the 1 from above, an amount of "0.5" would be refused as a fraction of
  // a sub-unit.
  const linkProblem = isPlain
    ? plainLinkProblem(request, networkMode, {
        isToken,
        unitScale: isLoaded ? unitScale : undefined,
      })
    : isForOtherNetwork
      ? ("own:orderElsewhere" as const)
      : undefined;

  // The two summaries take different parameters. KELV needs a fee now, and reviewFee falls back to
  // the account's default if the estimate is absent or invalid. A token needs its loaded details,
  // so without them nothing opens.
  const open = (payment: ReviewedPayment) => {
    if (!isToken) {
      const gasFee = reviewFee(gas?.avgGas, getDefaultGasFee(account));
      return navigation.navigate("transactionSummary", kelvSummaryParams(payment, gasFee));
    }
    if (!item) return undefined;
    const paid = { identifier: item.identifier, symbol, unitScale };
    return navigation.navigate("nvtSendSummary", tokenSummaryParams(payment, paid, amountSubUnit));
  };

  /** Resolves to the payment, or to undefined if the shop doesn't accept it. */
  const validateWithShop = async (): Promise<ReviewedPayment | undefined> => {
    // Plain links take this branch too. Their order stays undefined, but merchant.validate() must
    // still give a truthy result for the payment to go on.
    if (!pcQrSession) {
      const order: PaymentOrder | undefined = merchantPayment && {
        kind: "merchant",
        request: merchantPayment,
      };
      return (await merchant.validate()) ? { to, amount, memo, order } : undefined;
    }
    const record = await pcQr.validate();
    if (!record) return undefined;
    // For a QR order, the address, amount and memo come from the quote in the validated record,
    // not from the link, so the summary shows what the shop confirmed.
    const { merchantAddress, ...quote } = record.snapshot.quote;
    return {
      to: merchantAddress,
      amount: quote.amount,
      memo: quote.memo,
      order: { kind: "pcQr", record },
    };
  };
  // The shop comes first, and the balance is only checked once it has accepted. isCurrent() is
  // asked after each wait, before anything is shown or opened, so that a press that is no longer
  // current can't set a message or navigate.
  const onConfirm = async () => {
    setBalanceMessage(undefined);
    const isCurrent = beginOperation();
    const payment = await validateWithShop();
    if (!payment || !isCurrent()) return;
    if (isToken) {
      const problem = await balance.validate();
      if (!isCurrent()) return;
      setBalanceMessage(problem);
      if (problem) return;
    }
    open(payment);
  };
  const onRetry = async () => {
    setBalanceMessage(undefined);
    // Without the remote configuration, no QR order can be checked. The app retries a failed load by itself, but only
    // after a pause.
    if (pcQrSession) await ensureCurrentServerConfig();
    if (!isLoaded) {
      // This only fetches the token. Once it has loaded, the checks start by themselves.
      await balance.validate();
      return;
    }
    // The shop's answer isn't used here, since a failure reaches the footer through shopError. The
    // balance is therefore checked in either case, and its message is cleared if there is no
    // problem.
    await (pcQrSession ? pcQr.validate() : merchant.validate());
    if (isToken) setBalanceMessage(await balance.validate());
  };

  // The shop isn't asked about orders for another network, or in tokens that this account can't hold.
  const shouldCheck = !isForOtherNetwork && !balance.isUnsendable;
  const isShopChecking = shouldCheck && (pcQrSession ? pcQr : merchant).isChecking;
  const shopError = !shouldCheck ? undefined : pcQrSession ? pcQr.error : merchant.error;
  // For a QR order that isn't active, the footer shows neither a message nor Retry.
  const isWatched = !pcQrSession || pcQr.isActive;
  // balanceMessage counts as well, because a problem found on the last press may be gone by now,
  // for example after the account has received tokens.
  const canRetry = !balance.isUnsendable && (!!shopError || balance.canRetry || !!balanceMessage);
  const isChecking = isShopChecking || balance.isChecking;
  // Only one message fits, and the first that exists wins. A problem with the link comes first
  // because neither the shop nor a new balance could solve it.
  const message = linkProblem ? t(linkProblem) : (shopError ?? balance.problem ?? balanceMessage);
  const caption = isShopChecking
    ? "wallet:paymentSend.orderChecking"
    : balance.isChecking && !isForOtherNetwork
      ? "common:loading"
      : "wallet:paymentSend.confirmButton";
  // A QR order can't be confirmed without a record, even if no error is reported. balanceMessage
  // doesn't block confirming: it describes the last press, and the next one checks the balance
  // again.
  return {
    symbol,
    recovery,
    resume,
    pcQrRecovery: pcQr.recovery?.txid ? pcQr.recovery : undefined,
    footer: {
      message: isWatched ? message : undefined,
      onRetry: isWatched && !linkProblem && canRetry ? onRetry : undefined,
      caption: t(caption),
      // Until the token has loaded, the shop isn't asked, so only the balance check counts.
      isChecking: isLoaded ? isChecking : balance.isChecking,
      canConfirm:
        !isChecking &&
        !linkProblem &&
        !shopError &&
        (!pcQrSession || pcQr.record !== undefined) &&
        isLoaded &&
        !balance.problem,
      onConfirm,
    },
  };
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { padding: SCREEN_PADDING, gap: 16 },
  footer: { gap: 12, paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
  memo: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
});
