import { useNavigation } from "@react-navigation/native";
import { ScrollView, StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useButtonPair } from "@/ui/buttons/useButtonPair";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { TokenFormFields } from "../form/TokenFormFields";
import { useTokenForm } from "../form/useTokenForm";
import type { NvtItem } from "../tokenClient";
import { ShopOrderForm, useShopOrder } from "./ShopOrderForm";

type Props = {
  visible: boolean;
  onClose: () => void;
  /** Called when the user dismisses an order from the miner shop. */
  onLeaveOrder?: () => void;
  nvtItem: NvtItem;
};

/** The payment form on top of the token's screen. It leads to the summary and sends nothing itself. */
export function NVTSendModal({ visible, onClose, onLeaveOrder, nvtItem }: Props) {
  const { t } = useTranslation("wallet");
  const [scrolled, listScroll] = useSheetScroll();
  const order = useShopOrder(nvtItem);
  const title = order
    ? t("own:shop.sendTitle")
    : t("send.titleWithSymbol", { symbol: nvtItem.symbol });
  const close = () => {
    onClose();
    if (order) onLeaveOrder?.();
  };
  return (
    <BottomSheetDrawer
      visible={visible}
      label={title}
      onClose={close}
      keyboardBehavior="interactive"
      contentScrollOffsetRef={scrolled}
    >
      <BottomSheetModalHeader title={title} />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        {...listScroll}
        contentContainerStyle={styles.content}
      >
        {order ? (
          <ShopOrderForm order={order} nvtItem={nvtItem} onCancel={close} onGoOn={onClose} />
        ) : (
          <Form nvtItem={nvtItem} onClose={onClose} />
        )}
      </ScrollView>
    </BottomSheetDrawer>
  );
}

function Form({ nvtItem, onClose }: Pick<Props, "nvtItem" | "onClose">) {
  const { t } = useTranslation("common");
  const navigation = useNavigation();
  const form = useTokenForm(nvtItem);
  const pair = useButtonPair();
  const goOn = () => {
    onClose();
    navigation.navigate("nvtSendSummary", form.payment);
  };
  return (
    <>
      <TokenFormFields form={form} />
      <View style={pair.row}>
        <OutlinedButton frame="neutral" style={pair.button} onPress={onClose}>
          {t("cancel")}
        </OutlinedButton>
        <Button
          color={form.canSend ? "primary" : "dark"}
          disabled={!form.canSend}
          style={pair.button}
          onPress={goOn}
        >
          {t("confirm")}
        </Button>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  content: { padding: 16, gap: 14 },
});
