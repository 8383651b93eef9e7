import { Pressable, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useTranslation } from "@/i18n/useTranslation";
import { externalLinks } from "@/platform/externalLinks";
import { CopyButton } from "@/ui/copy/CopyButton";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";

type Props = {
  label: string;
  value: string | undefined;
  /** What the copy button copies. */
  copy?: string;
  /** Opens outside the app. */
  url?: string;
  loading?: boolean;
};

/** The start and end of an ID. */
export const shortId = (id: string | undefined): string => truncateWalletAddress(id, 8, 8);

export function DetailRow({ label, value = "", copy, url, loading }: Props) {
  const { t } = useTranslation("otherAssets");
  if (loading) return <SummaryRow label={label} value={<LoadingIndicator />} />;
  if (!url) return <SummaryRow mono={!!copy} label={label} value={value} copyValue={copy} />;
  const open = () => void externalLinks.open(url).catch(() => undefined);
  return (
    <SummaryRow
      label={label}
      value={
        <View style={styles.linked}>
          <Pressable
            role="link"
            aria-label={`${t("viewOnExplorer")}: ${value}`}
            onPress={open}
            style={styles.link}
          >
            <Text variant="body" numberOfLines={1} style={styles.id}>
              {value}
            </Text>
          </Pressable>
          {copy && <CopyButton value={copy} size={13} />}
        </View>
      }
    />
  );
}

const styles = StyleSheet.create({
  linked: { flexDirection: "row", alignItems: "center", marginVertical: -12 },
  link: { minHeight: 44, justifyContent: "center" },
  id: {
    fontFamily: "IBMPlexMono_500",
    fontSize: 12.5,
    lineHeight: 20,
    textDecorationLine: "underline",
  },
});
