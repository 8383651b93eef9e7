/*
 * Runs the swap screen on top of two form states, one for stablecoins and one for coins routed
 * through Thorchain. Both hooks run on every render, and `activeForm` picks the one that the
 * amounts, messages and submit button read from. The direction belongs to the stablecoin form and
 * is handed to the other, so one flip turns both. A press on the button goes through the
 * maintenance and balance checks, then up to two confirmations, before `form.submit` is called.
 * Typing, pressing Max or choosing a pair pins the kind of swap, so that pairs loading later can't
 * replace the form in use.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { formatBalanceDisplay, formatNumber } from "@/base/amounts/formatNumber";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast } from "@/base/toast/toast";
import { NvtSpendWaitNotice } from "@/chain/tokens/form/NvtSpendWaitNotice";
import type { KeyedText } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { tradePairSourceFromInitial, type TradePair } from "@/otherassets/assets/tradePair";
import { SendFormPage } from "@/send/form/SendFormPage";
import { TokenChip } from "@/swap/form/TokenChip";
import { CLIENT_UPDATE_REQUIRED_CODE, SWAP_MAINTENANCE_CODE } from "@/swap/form/submitErrors";
import { thorchainErrorI18nKey } from "@/swap/thorchain/relay/thorchainErrors";
import { ConfirmModal } from "@/ui/confirm/ConfirmModal";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { useModalStore } from "@/ui/modals/useModalStore";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import type { IsFreshOn } from "../buy/newOrder/paymentMethods";
import { AmountCard } from "../form/AmountCard";
import { FlipButton } from "../form/FlipButton";
import type { SwapTradeAsset } from "../tradeAsset";
import { AirdropRewardCard } from "./AirdropRewardCard";
import { fieldProblemOf, hasRangeError, kelvGasTextOf, lastProblemOf } from "./formTexts";
import { LargeOrderConfirmModal } from "./LargeOrderConfirmModal";
import { RateChip } from "./RateChip";
import { SwapDetails } from "./SwapDetails";
import { activeForm, type TradePairOption } from "./swapFormState";
import { TokenSelectSheet } from "./TokenSelectSheet";
import { useSwapForm } from "./useSwapForm";
import { useThorchainForm } from "./useThorchainForm";

type Props = {
  asset: SwapTradeAsset;
  /** Refreshes the balances of the assets on other chains. */
  refreshBalances?: () => unknown;
  /**
   * Passed on unchanged to both form hooks.
   */
  isFreshOn: IsFreshOn;
  /**
   * The state for the kind of swap reads this on the first render only. A later change of the prop
   * doesn't move the user to the other kind.
   */
  initialPair?: TradePair;
};

/** Swaps the dollar token for stablecoins and coins of other chains, in both directions. */
export function SwapForm({ asset, refreshBalances, isFreshOn, initialPair }: Props) {
  const { t } = useTranslation("trade");
  // Which kind of swap the user wants, which isn't always the kind on screen: `activeForm` can
  // return the other one when this one has no pairs.
  const [source, setSource] = useState(() => tradePairSourceFromInitial(initialPair));
  const stable = useSwapForm(asset, isFreshOn, initialPair);
  // Has to come after the stablecoin hook, because it takes its direction from there. It doesn't
  // get a direction of its own, so the two forms can't point in opposite directions.
  const thorchain = useThorchainForm(asset, stable.direction, isFreshOn, initialPair);
  const form = activeForm(source, stable, thorchain);
  const isBuy = form.direction === "buy_nvt";

  const sheet = useModal(MODAL_NAMES.TRADE_SELECT_PAY_TOKEN);
  // Closes the sheet when the form is removed. Otherwise, the next form would start with it open.
  const { close: closeSheet } = sheet;
  // The effect does nothing when it runs, and only returns `closeSheet` as its cleanup. Calling it
  // in the body instead would close the sheet on mount rather than on removal.
  useEffect(() => closeSheet, [closeSheet]);
  // One state for both confirmations, so they can't be open together. Undefined means that neither
  // is.
  const [question, setQuestion] = useState<"priceImpact" | "largeOrder">();

  const { submitError } = form;
  // An effect, so that a prompt is requested when the code changes and not on each render. Other
  // codes are left to the message at the end of the form.
  useEffect(() => {
    const { requestForceUpdatePrompt, requestMaintenancePrompt } = useModalStore.getState();
    if (submitError === CLIENT_UPDATE_REQUIRED_CODE) requestForceUpdatePrompt();
    if (submitError === SWAP_MAINTENANCE_CODE) requestMaintenancePrompt();
  }, [submitError]);

  // A plain string is text from the relay and passes through as it is. Undefined also passes
  // through, which lets the results below double as conditions for showing a message.
  const translateText = (problem: KeyedText | string | undefined): string | undefined =>
    typeof problem === "object" ? t(problem.key, problem.values) : problem;
  const isOutOfRange = hasRangeError(form);
  const fieldText = translateText(fieldProblemOf(form));
  const lastText = translateText(lastProblemOf(form));
  const kelvGasText = kelvGasTextOf(form);
  const { priceImpactWarning } = form;
  // Undefined without a warning. The text therefore also decides whether `press` has to ask about
  // the price impact.
  const impactText =
    priceImpactWarning && t("form.priceImpactOutOfRange", { ...priceImpactWarning });
  // A new quote can remove the warning while its confirmation is open. Setting state during render
  // makes React render again at once, before an empty question is shown. It can't loop, because
  // the condition is false as soon as the question is cleared.
  if (question === "priceImpact" && !impactText) setQuestion(undefined);

  const order = () => void form.submit();
  /** The quote can be refreshed while a confirmation is open. Until there's a new one, confirming would do nothing. */
  const confirmDisabled = !form.canSubmit;
  // Called directly by `press` if there's no price impact warning, and otherwise when that warning
  // is confirmed. For a large sell order, setting the question swaps one confirmation for the
  // other. Otherwise, the question is cleared before the order is sent.
  const confirmSizeOrSubmit = () => {
    if (form.isLargeSellOrder) return setQuestion("largeOrder");
    setQuestion(undefined);
    return order();
  };
  // The order of the checks matters. Maintenance and a balance that can't cover amount plus gas
  // end the press before any question is asked. A large sell order with a price impact warning
  // then takes three steps: press, confirm the impact, confirm the size. Only the last one
  // submits.
  const press = () => {
    if (form.maintenanceBlocked) return useModalStore.getState().requestMaintenancePrompt();
    if (form.fieldError === "gaslessInsufficient") {
      return toast.show({
        type: "error",
        text1: t("common:amountPlusGasExceedsBalance"),
        position: "bottom",
        bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
      });
    }
    return impactText ? setQuestion("priceImpact") : confirmSizeOrSubmit();
  };

  // Waiting for an earlier transaction takes precedence over a short balance. If the amount is out
  // of range, `fieldText` is undefined, so the button keeps its normal buy or sell caption even
  // with an `insufficient` error.
  const caption = () => {
    if (form.isTronNonceBlocking) return t("form.cta.waitingForPreviousTx");
    if (form.fieldError === "insufficient" && fieldText) return fieldText;
    return t(isBuy ? "form.cta.buy" : "form.cta.sell", { symbol: asset.symbol });
  };

  const pair = form.selectedPair;
  const sheetTitle = t(isBuy ? "selectSheet.payWith" : "selectSheet.receiveWith");
  // The option goes to the form of its own kind, and the source is switched with it. Setting only
  // one of the two would leave the old pair on screen or lose the choice. The other form's pair
  // isn't touched.
  const choosePair = (option: TradePairOption) => {
    const isThorchain = option.source === "thorchain";
    setSource(isThorchain ? "thorchain" : "stable");
    (isThorchain ? thorchain : stable).setPair(option);
  };
  /**
   * If the selected kind of swap has no pairs, the form for the other kind is shown. Once the user types into that
   * form, it stays, even if the missing pairs load later.
   */
  const keepForm = () => setSource(form.isThorchain ? "thorchain" : "stable");
  // Wraps a change handler so that the form on screen is pinned before it gets the text. Without
  // that, the text could end up in a form that's replaced when the missing pairs load.
  const edited = (change: (text: string) => void) => (text: string) => {
    keepForm();
    change(text);
  };
  // Has no press handler, because this side of the swap is fixed by the `asset` prop. Only the
  // chip for the pair opens the sheet.
  const tokenChip = (
    <TokenChip
      icon={<TokenIcon size={26} nvtIdentifier={asset.id} symbol={asset.symbol} />}
      label={asset.symbol}
    />
  );
  const pairChip = (
    <TokenChip
      icon={
        pair ? (
          <TokenIcon
            size={26}
            symbol={pair.token.toUpperCase()}
            chain={pair.chain}
            showChainBadge
          />
        ) : (
          <View style={styles.noIcon} />
        )
      }
      label={pair?.token.toUpperCase() ?? "—"}
      name={sheetTitle}
      onPress={() => {
        // Not awaited, so the sheet opens at once and the rows can show the earlier balances until
        // the refresh is done.
        void refreshBalances?.();
        sheet.open();
      }}
    />
  );
  // Only undefined hides the line. An amount such as "0" is still shown.
  const balance = (amount: string | undefined, symbol: string) =>
    amount === undefined ? undefined : t("form.balance", { amount, symbol });
  // Errors that mark the pay amount in red, together with a range error. Others, such as
  // `belowMin`, only show their message.
  const isShort =
    form.fieldError === "insufficient" ||
    form.fieldError === "changePending" ||
    form.fieldError === "gaslessInsufficient";

  return (
    <>
      <SendFormPage
        canSend={form.canPressSubmit}
        onSend={press}
        isChecking={form.isSubmitting || form.isNonceLoading}
        caption={caption()}
        lastMessage={lastText}
      >
        <View>
          <AmountCard
            shape="top"
            label={t("form.youPay")}
            balanceText={balance(form.fromBalanceDisplay, form.fromSymbol)}
            tokenSlot={isBuy ? pairChip : tokenChip}
            value={form.amount}
            onChangeText={edited(form.onChangeAmount)}
            maxLabel={t("form.max")}
            onPressMax={() => {
              // Max fills in an amount just as typing does, so it pins the form too.
              keepForm();
              form.onMax();
            }}
            maxDisabled={form.isThorchain && isBuy && !form.gasFeeText}
            hasError={isShort || isOutOfRange}
          />
          <FlipButton
            label={t("otherAssets:swap.direction")}
            onPress={stable.onFlip}
            disabled={!stable.canFlip}
          />
          <AmountCard
            shape="bottom"
            label={t("form.youReceive")}
            balanceText={balance(form.toBalanceDisplay, form.toSymbol)}
            tokenSlot={isBuy ? tokenChip : pairChip}
            value={form.receiveAmount}
            onChangeText={edited(form.onChangeReceiveAmount)}
            editable={!form.isReceiveReadOnly}
            loading={form.isQuoteLoading}
          />
        </View>
        {isOutOfRange && <FieldMessage>{t(thorchainErrorI18nKey(form.quoteError))}</FieldMessage>}
        {impactText && <BalanceNotice tone="warning" message={impactText} />}
        {!isOutOfRange && (
          <NvtSpendWaitNotice
            nvt={form.spendWaitNvt}
            feeSubUnit={form.spendWaitFeeSubUnit}
            formatAmount={formatBalanceDisplay}
          />
        )}
        {fieldText && <FieldMessage>{fieldText}</FieldMessage>}
        {kelvGasText && <BalanceNotice tone="error" message={t(kelvGasText)} />}
        <RateChip form={form} />
        {!form.isThorchain && (
          <AirdropRewardCard
            nvtIdentifier={asset.id}
            direction={form.direction}
            chain={pair?.chain}
            token={pair?.token}
            toviAmountValue={isBuy ? form.estimatedReceiveValue : form.amount}
          />
        )}
        <SwapDetails form={form} />
        {lastText && <FieldMessage>{lastText}</FieldMessage>}
      </SendFormPage>
      <TokenSelectSheet
        visible={sheet.isOpen}
        onClose={closeSheet}
        title={sheetTitle}
        options={[...stable.pairOptions, ...thorchain.pairOptions]}
        selected={pair}
        onSelect={choosePair}
      />
      <ConfirmModal
        visible={question === "priceImpact"}
        title={t("form.priceImpactTitle")}
        message={impactText}
        cancelText={t("common:cancel")}
        confirmText={t("common:confirm")}
        onCancel={() => setQuestion(undefined)}
        onConfirm={confirmSizeOrSubmit}
        confirmDisabled={confirmDisabled}
      />
      <LargeOrderConfirmModal
        visible={question === "largeOrder"}
        threshold={formatNumber(form.largeOrderThreshold ?? "0")}
        sellAmount={`${form.amount} ${form.fromSymbol}`}
        receiveAmount={`${form.estimatedReceive} ${form.toSymbol}`}
        onCancel={() => setQuestion(undefined)}
        onConfirm={() => {
          // Closed before the order is sent, so the confirmation doesn't stay open while the
          // request runs.
          setQuestion(undefined);
          order();
        }}
        confirmDisabled={confirmDisabled}
      />
    </>
  );
}

/**
 * As large as the chip's icon, so the label doesn't move when a pair appears.
 */
const styles = StyleSheet.create({ noIcon: { width: 26, height: 26 } });
