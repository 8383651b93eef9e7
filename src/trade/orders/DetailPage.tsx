import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { OrderFrame } from "@/swap/progress/OrderFrame";
import { ExternalLinkButton } from "@/ui/buttons/ExternalLinkButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { useClosingTransition, useSwipeAfterAppear } from "@/ui/navigation/screenTransitions";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";

export type OrderDetailRow = {
  label: string;
  value: string;
  /** The full value, if `value` is shortened. */
  copyValue?: string;
  /** Shown crossed out before the value, such as a fee that was waived. */
  struckText?: string;
  /** Opens what the row refers to. */
  onPress?: () => void;
};

type Props = {
  query: Parameters<typeof OrderFrame>[0]["query"];
  /** Undefined until everything it needs has loaded. */
  content:
    | {
        header: ReactNode;
        rows: readonly OrderDetailRow[];
        explorerUrl?: string;
      }
    | undefined;
  /** Shown above the rows, for what the user must know or do first. */
  notice?: ReactNode;
  /** Shown below the rows. */
  children?: ReactNode;
};

/** URLs from a service must only open web pages. */
const isWebPage = (url: string | undefined): url is string => /^https?:\/\//i.test(url ?? "");

/** The page of an order or a reward: its status, its details, and a link to the block explorer. */
export function DetailPage({ query, content, notice, children }: Props) {
  const { t } = useTranslation("trade");
  const { closing } = useClosingTransition();
  useSwipeAfterAppear();
  const url = content?.explorerUrl;
  return (
    <OrderFrame
      query={query}
      closing={closing}
      footer={
        isWebPage(url) && (
          <ExternalLinkButton url={url}>{t("detail.viewOnExplorer")}</ExternalLinkButton>
        )
      }
    >
      {content && (
        <>
          <View style={styles.head}>{content.header}</View>
          {notice}
          <SummaryCard>
            {content.rows.map((row) => (
              <Line key={row.label} {...row} />
            ))}
          </SummaryCard>
          {children}
        </>
      )}
    </OrderFrame>
  );
}

function Line({ label, value, copyValue, struckText, onPress }: OrderDetailRow) {
  const { colorScheme } = useColorMode();
  if (onPress) {
    return (
      <Pressable
        role="link"
        onPress={onPress}
        style={({ pressed }) => [styles.link, pressed && styles.pressed]}
      >
        <View style={styles.linked}>
          <SummaryRow mono label={label} value={value} />
        </View>
        <LineIcon name="chevronRight" size={14} color={colorScheme.text} />
      </Pressable>
    );
  }
  const struck = (
    <Text key="struck" style={[styles.struck, { color: colorScheme.text }]}>
      {struckText}
    </Text>
  );
  return (
    <SummaryRow
      label={label}
      mono={!!copyValue}
      copyValue={copyValue}
      value={struckText ? [struck, ` ${value}`] : value}
    />
  );
}

const styles = StyleSheet.create({
  head: { alignItems: "center", gap: 10, paddingTop: 8, paddingBottom: 4 },
  struck: { textDecorationLine: "line-through", fontSize: 14, lineHeight: 20 },
  link: { flexDirection: "row", alignItems: "center", gap: 4, minHeight: TOUCH_SIZE },
  linked: { flex: 1 },
  pressed: { opacity: 0.6 },
});
