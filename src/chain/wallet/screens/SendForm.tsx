/*
 * Keeps the recipient, the amount and the user's own fee as typed text, and derives the spendable
 * limit, the problems and the messages from them on each render. Handlers store the new text and
 * mark its field as touched; problems with the recipient or amount stay hidden until then, while a
 * fee problem shows at once. Pressing "Send" marks every field, checks the values again, and
 * navigates to the summary with the amounts in sub-units. A pending shop request for the same
 * recipient adds its memo and, for a chosen contact, fills in the amount.
 */
import { utf8ToBytes } from "@noble/hashes/utils.js";
import { useNavigation } from "@react-navigation/native";
import { useState, type ReactNode } from "react";
import { View } from "react-native";
import { getNorvaneRecipientAddressTypeKey } from "@/base/addresses/recipient";
import { bn } from "@/base/amounts/decimal";
import { formatKelv, toCoins, toSubUnits } from "@/base/amounts/kelv";
import { DIVIDE_AMOUNT } from "@/base/config/constants";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { bytesToBase64 } from "@/base/encoding/base64";
import { useColorMode } from "@/base/settings/useColorMode";
import { useNicknameOf } from "@/contacts/useAddressBookStore";
import { useTranslation } from "@/i18n/useTranslation";
import { AddressField } from "@/send/form/AddressField";
import { AmountField } from "@/send/form/AmountField";
import { ChosenContact } from "@/send/form/ChosenContact";
import { FormSection } from "@/send/form/FormSection";
import { SendFeeSection } from "@/send/form/SendFeeSection";
import { SendFormOverviewSection } from "@/send/form/SendFormOverviewSection";
import { SendFormPage } from "@/send/form/SendFormPage";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { fieldStyle } from "@/ui/fields/formStyle";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore } from "@/user/useMiningPaymentStore";
import type { CurrentStatus } from "../../accounts/currentStatus";
import {
  getDefaultGasFee,
  getGasFeePlaceholderKey,
  withCurrentMinimum,
} from "../../payment/feeRules";
import {
  canSubmit,
  cleanAddress,
  createSendFormSchema,
  isHighFee,
  maxAfterFee,
} from "../../payment/sendRules";
import { shortfallText } from "../../payment/shortfallText";
import { useTransferTime } from "../../payment/useTransferTime";
import { NvtSpendWaitNotice } from "../../tokens/form/NvtSpendWaitNotice";
import { nvtItemFromKelvStatus } from "../../tokens/spendWait";
import { SendFormAmountSummary } from "./SendFormAmountSummary";
import type { SendScreenParams } from "./sendRoutes";

/**
 * The route's parameters without the asset, which the caller has already settled by rendering this
 * form.
 */
type Props = Omit<SendScreenParams, "assetId"> & {
  /** Undefined until the node reports it. */
  status: CurrentStatus | undefined;
  /** The status couldn't be loaded. */
  hasStatusFailed: boolean;
  /**
   * Ready to show, with its unit; `SendScreen` passes a bare dash while the balance is unknown.
   */
  formattedBalance: string;
  /** Shown at the top of the form. */
  header: ReactNode;
};

/**
 * The same keys are used in `values`, `problems` and `touched`, so the three can be matched by
 * field.
 */
type Field = "address" | "amount" | "fee";

/** The recipient, amount, and fee of a payment in KELV. The form leads to the summary and sends nothing itself. */
export function SendForm({
  status,
  hasStatusFailed,
  formattedBalance,
  header,
  addressBook,
  initialAddress = "",
}: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const account = useCurrentAccount();
  const estimateTime = useTransferTime();
  // Subscribes to the store, since the remote configuration may arrive after the form has opened.
  const defaultFee = useServerConfigStore(() => getDefaultGasFee(account));

  // Read only when the form mounts: later changes to these props don't replace the recipient. A
  // chosen contact takes precedence over `initialAddress`.
  const [address, setAddress] = useState(addressBook?.address ?? initialAddress);
  const savedNickname = useNicknameOf(address, "KELV");
  const [amount, setAmount] = useState("");
  // Undefined means that the user hasn't set a fee, so the field follows the default even if that
  // changes later. An empty string is different: the user has cleared the field, and `??` keeps it
  // that way.
  const [ownFee, setOwnFee] = useState<string>();
  const fee = ownFee ?? defaultFee;
  const [touched, setTouched] = useState<Partial<Record<Field, true>>>({});
  /** The amount when the user last pressed "Send" without enough left for the fee. */
  const [rejectedAmount, setRejectedAmount] = useState<string>();

  const most = toCoins(status?.txMaxSpendable);
  // With `txMaxSpendable` at 10000000 sub-units, `most` is 1 KELV, and a fee of 0.02 leaves 0.98
  // for the payment. This is also what the "Max" button fills in.
  const maxToSend = maxAfterFee(most, fee);
  const values = { address, amount, fee };
  // The schema gets the limit before the fee. An amount of 0.99 out of 1 therefore passes here and
  // is caught only by `isOverFee`.
  const problems = createSendFormSchema(most, account).problemsOf(values);
  const isOverFee = bn(amount).gt(maxToSend);
  // The missing fee counts as a problem only while the field holds exactly the text that "Send"
  // rejected. Any edit hides the error without a reset, and typing the same amount again brings it
  // back if the fee still doesn't fit.
  const amountProblem =
    problems.amount ??
    (isOverFee && rejectedAmount === amount
      ? "wallet:send.InsufficientBalanceToCoverGasFee"
      : undefined);

  // The request from the shop's checkout page, if this payment is for it.
  const pending = useMiningPaymentStore((state) => state.pendingRequest);
  // The request counts only if its recipient is exactly the address in the form. Without a
  // request, `pending?.to` is undefined and can't equal the address, so the token name isn't read.
  const shopRequest =
    pending?.to === address && pending.tokenName.toUpperCase() === "KELV" ? pending : undefined;
  // Prefilling is limited to a chosen contact, so a request can't overwrite the amount while the
  // user is typing an address by hand.
  const requestedAmount =
    addressBook && bn(shopRequest?.amount).gt(0) ? shopRequest?.amount : undefined;
  const [appliedAmount, setAppliedAmount] = useState<string>();
  // Setting state during rendering makes React render again before it shows the result.
  // Remembering the applied amount ends that loop and lets the user edit the prefilled amount
  // afterwards. If the request goes away, the amount stays in the field, but the same request
  // could be applied again later.
  if (requestedAmount !== appliedAmount) {
    setAppliedAmount(requestedAmount);
    if (requestedAmount !== undefined) {
      setAmount(requestedAmount);
      // Counts as touched, so a requested amount that is too high is explained at once, without
      // waiting for the user to edit it.
      setTouched((all) => ({ ...all, amount: true }));
    }
  }

  // Builds the handler for one field: it stores the text and from then on lets that field's
  // problem show.
  const change = (field: Field, set: (text: string) => void) => (text: string) => {
    set(text);
    setTouched((all) => ({ ...all, [field]: true }));
  };

  const amountMessage = () => {
    if (!touched.amount || !amountProblem) return undefined;
    // Don't call a balance too low if it isn't known yet.
    if (!status && bn(amount).gt(0)) return hasStatusFailed && t("common:networkUnstable");
    // The amounts here are in sub-units, and `required` includes the fee: 1.01 plus 0.02 gives
    // 10300000.
    const figures = {
      required: toSubUnits(bn(amount).plus(bn(fee))),
      spendable: status?.txMaxSpendable,
      available: status?.availableBalance,
      total: status?.totalBalance,
      pending: status?.pendingBalance,
    };
    const unit = { symbol: "KELV", unitScale: DIVIDE_AMOUNT };
    // An explanation based on the balances is preferred; if there is none, or the amount isn't
    // positive, the text of the problem itself is used.
    return (bn(amount).gt(0) && shortfallText(t, figures, unit)) || t(amountProblem);
  };
  const message = amountMessage();

  const submit = () => {
    // Comes before the checks, so that a rejected press leaves the reasons visible on fields the
    // user never edited.
    setTouched({ address: true, amount: true, fee: true });
    // Needed although the button can be disabled: `canSend` leaves out an amount problem until
    // that field has been touched.
    if (problems.address || problems.amount || problems.fee) return;
    if (isOverFee) {
      setRejectedAmount(amount);
      return;
    }
    // `receiveAddress` keeps the address as entered, with a nickname, while `sendValue` gets the
    // cleaned one without `0x`. Both the fee and the sent amount are converted, so "0.57" becomes
    // "5700000". The memo is encoded as UTF-8 and then Base64, and is undefined if no matching
    // shop request exists.
    navigation.navigate("transactionSummary", {
      amount,
      gasFee: toSubUnits(fee),
      receiveAddress: { address, nickname: addressBook?.nickname ?? savedNickname },
      sendValue: { address: cleanAddress(address).replace(/^0x/, ""), amount: toSubUnits(amount) },
      estimateTime,
      txMemo: shopRequest?.memo && bytesToBase64(utf8ToBytes(shopRequest.memo)),
    });
  };

  const addressTypeKey = getNorvaneRecipientAddressTypeKey(address);
  const strong = { color: colorScheme.lightestGray };
  // A chosen contact is shown as fixed, so its address problem appears below it and not in a
  // field. After a failed status load the button isn't held back by the missing status, only by
  // the values and their problems. An emptied fee returns to the default on blur; until then the
  // section's heading already shows the default.
  return (
    <SendFormPage
      canSend={
        // While the balance is loading, the form can't tell if the payment is possible.
        (!!status || hasStatusFailed) &&
        canSubmit(values, { ...problems, amount: touched.amount && amountProblem }, !!addressBook)
      }
      onSend={submit}
    >
      {header}
      <SendFormOverviewSection
        balanceLabel={t("wallet:nvt.balance")}
        formattedBalance={formattedBalance}
      />
      <NvtSpendWaitNotice
        nvt={nvtItemFromKelvStatus(status)}
        feeSubUnit={toSubUnits(fee)}
        formatAmount={(coins) => formatKelv(toSubUnits(coins))}
      />
      <FormSection>
        {addressBook ? (
          <View>
            <ChosenContact {...addressBook} />
            {touched.address && problems.address && (
              <FieldMessage>{t(problems.address)}</FieldMessage>
            )}
          </View>
        ) : (
          <AddressField
            title={t("wallet:send.recipientAddress")}
            headerAccessory={addressTypeKey && t(addressTypeKey)}
            placeholder={t("wallet:send.placeholderAddress")}
            value={address}
            onChangeText={change("address", (text) => setAddress(text.replace(/\s/g, "")))}
            error={touched.address && problems.address}
            chainType="KELV"
          />
        )}
        <View>
          <Text style={[fieldStyle.label, fieldStyle.above, strong]}>
            {t("wallet:send.amountOfKELV")}
          </Text>
          <AmountField
            aria-label={t("wallet:send.amountOfKELV")}
            placeholder={t("wallet:send.amountOfKelv")}
            value={amount}
            onChangeText={change("amount", setAmount)}
            isShowButtonMaxAmount
            maxAmount={maxToSend}
            hasError={!!message}
          />
          {message && <FieldMessage>{message}</FieldMessage>}
        </View>
      </FormSection>
      <SendFeeSection value={`${fee || defaultFee} KELV`} hasError={!!problems.fee}>
        <View>
          <AmountField
            aria-label={t("wallet:send.gasFeeLabel")}
            placeholder={t(getGasFeePlaceholderKey(account))}
            value={fee}
            onChangeText={change("fee", setOwnFee)}
            onBlur={() => fee === "" && setOwnFee(undefined)}
            hasError={!!problems.fee}
          />
          {problems.fee ? (
            <FieldMessage>{withCurrentMinimum(t(problems.fee), account)}</FieldMessage>
          ) : (
            isHighFee(fee, defaultFee) && (
              <FieldMessage tone="warning">
                {t("wallet:send.gasFeeHighHint", { defaultFee })}
              </FieldMessage>
            )
          )}
        </View>
      </SendFeeSection>
      {amount !== "" && (
        <SendFormAmountSummary amount={amount} fee={fee} estimateTime={estimateTime ?? "-"} />
      )}
    </SendFormPage>
  );
}
