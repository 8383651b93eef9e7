/*
 * Matches the shop request waiting in the payment store to a token, and lays out such an order as
 * a read-only form with a cancel and a confirm button. The hook only reads the store, so a
 * component that uses it renders again when the pending request changes. The form never touches
 * the store itself: cancelling is left to the caller, and confirming tells the caller first and
 * then navigates to the review.
 */
import { useNavigation } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { reviewParamsOf } from "@/payments/checkout/reviewParams";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useButtonPair } from "@/ui/buttons/useButtonPair";
import { TextAreaField } from "@/ui/fields/TextAreaField";
import { TextField } from "@/ui/fields/TextField";
import { fieldStyle } from "@/ui/fields/formStyle";
import { Text } from "@/ui/text/Text";
import { useMiningPaymentStore, type MerchantPayRequest } from "@/user/useMiningPaymentStore";
import type { NvtItem } from "../tokenClient";

/** The miner shop's pending order, if it's to be paid in this token. */
export function useShopOrder({ symbol = "" }: NvtItem): MerchantPayRequest | undefined {
  const request = useMiningPaymentStore((state) => state.pendingRequest);
  // An order counts only if it has a return URL and names this token. Case is ignored, so an order
  // for "tovi" matches the symbol "TOVI".
  const isForThisToken =
    request?.returnUrl && request.tokenName.toLowerCase() === symbol.toLowerCase();
  return isForThisToken ? request : undefined;
}

type Props = {
  order: MerchantPayRequest;
  nvtItem: NvtItem;
  onCancel: () => void;
  /** Called just before the order's review opens. */
  onGoOn: () => void;
};

/** A shop's order, which can't be edited. The review checks it with the shop before the user pays. */
export function ShopOrderForm({ order, nvtItem, onCancel, onGoOn }: Props) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const pair = useButtonPair();
  const { symbol = "", identifier } = nvtItem;
  const [amountLabel, recipientLabel] = [
    `${t("wallet:nvt.amount")} (${symbol})`,
    t("wallet:nvt.recipient"),
  ];
  // The caller's callback has to run before the navigation, because `onGoOn` promises to be called
  // while the review isn't open yet.
  const goOn = () => {
    onGoOn();
    // The symbol and identifier come from the token itself, not from the order, whose token name
    // may be written in a different case.
    navigation.navigate("paymentSend", reviewParamsOf(order, { tokenName: symbol, identifier }));
  };
  return (
    <>
      <View style={styles.locked}>
        <Text style={[fieldStyle.label, fieldStyle.above]}>{amountLabel}</Text>
        <TextField aria-label={amountLabel} editable={false} value={order.amount} />
      </View>
      <View>
        <Text style={[fieldStyle.label, fieldStyle.above]}>{recipientLabel}</Text>
        <TextAreaField aria-label={recipientLabel} editable={false} value={order.to} />
      </View>
      <View style={pair.row}>
        <OutlinedButton frame="neutral" style={pair.button} onPress={onCancel}>
          {t("common:cancel")}
        </OutlinedButton>
        <Button style={pair.button} onPress={goOn}>
          {t("common:confirm")}
        </Button>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  locked: { opacity: 0.7 },
});
