import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import { DetailPage, type OrderDetailRow } from "./DetailPage";
import { bothSides } from "./orderAmounts";
import type { TradeOrderItem } from "./orderItem";
import { labelText } from "./orderRow";
import { orderStatusLabel, orderStatusTone } from "./orderStatus";
import type { OrderTimelineStep } from "./orderSteps";
import { OrderTimeline } from "./OrderTimeline";

/** What an order's page shows about the order. */
export type OrderDetailView = {
  item: TradeOrderItem;
  isBeingPaid?: boolean;
  payText: string;
  receiveText: string;
  /** Only while the order is in progress. */
  steps?: readonly OrderTimelineStep[];
  rows: readonly OrderDetailRow[];
  explorerUrl?: string;
};

type Props = {
  query: Parameters<typeof DetailPage>[0]["query"];
  view: OrderDetailView | undefined;
} & Pick<Parameters<typeof DetailPage>[0], "notice" | "children">;

/** An order's page with its status, progress, and details. */
export function OrderRecord({ view, ...page }: Props) {
  return <DetailPage {...page} content={view && { ...view, header: <Header {...view} /> }} />;
}

function Header({ item, isBeingPaid, payText, receiveText, steps }: OrderDetailView) {
  const { t } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const { color, backgroundColor } = orderStatusTone(item, colorMode === "dark");
  return (
    <>
      <View style={[styles.badge, { backgroundColor }]}>
        <LineIcon name={steps ? "clock" : "check"} size={28} color={color} />
      </View>
      <Text role="heading" style={[styles.status, { color: colorScheme.lightestGray }]}>
        {labelText(t, orderStatusLabel(item, isBeingPaid))}
      </Text>
      <Text style={[styles.headline, { color: colorScheme.text }]}>
        {bothSides(payText, receiveText)}
      </Text>
      {steps && (
        <View style={styles.timeline}>
          <OrderTimeline steps={steps} />
        </View>
      )}
    </>
  );
}

const SIZE = 60;

const styles = StyleSheet.create({
  badge: {
    width: SIZE,
    height: SIZE,
    borderRadius: SIZE / 2,
    alignItems: "center",
    justifyContent: "center",
  },
  status: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 26, textAlign: "center" },
  headline: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20, textAlign: "center" },
  timeline: { alignSelf: "stretch", paddingTop: 6 },
});
