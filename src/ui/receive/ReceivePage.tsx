import { useNavigation } from "@react-navigation/native";
import { useLayoutEffect, type ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconButton } from "../buttons/IconButton";
import { LineIcon } from "../icons/LineIcon";
import { useBottomCtaPadding } from "../layout/useBottomCtaPadding";
import { PAGE_COLUMN, SCREEN_PADDING } from "../measures/measures";
import { Text } from "../text/Text";
import { ReceiveCard, type ReceiveCardProps } from "./ReceiveCard";
import { useImageExport } from "./useImageExport";

type Props = Omit<ReceiveCardProps, "picture"> & {
  title: string;
  /** The name of the coin or token to receive, as used in the page's text. */
  token: string;
  /** The name of the image file, without its extension. */
  fileName: string;
  canShare: boolean;
  children?: ReactNode;
};

const ShareIcon = ({ color }: { color: string }) => (
  <LineIcon name="share" size={20} color={color} />
);
const DownloadIcon = ({ color }: { color: string }) => (
  <LineIcon name="download" size={20} color={color} />
);

/** A page for showing, copying, sharing, or saving one of the user's addresses. */
export function ReceivePage({ title, token, fileName, canShare, children, ...card }: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const bottomPadding = useBottomCtaPadding();
  const { drawing, share, save } = useImageExport(
    fileName,
    t("receive.shareDialogTitle", { token }),
  );
  useLayoutEffect(() => navigation.setOptions({ title }), [navigation, title]);
  const actions = [
    { caption: "common:share", Icon: ShareIcon, go: share },
    { caption: "common:download", Icon: DownloadIcon, go: save },
  ] as const;
  return (
    <View style={styles.screen}>
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.content}>
        <Text role="heading" style={[styles.heading, { color: colorScheme.lightestGray }]}>
          {t("receive.shareThisQRToReceive", { token })}
        </Text>
        <ReceiveCard {...card} picture={drawing} />
      </ScrollView>
      <View
        style={[
          styles.bar,
          { borderTopColor: colorScheme.borderSubtle, paddingBottom: bottomPadding },
        ]}
      >
        {actions.map(({ caption, Icon, go }) => (
          <IconButton
            key={caption}
            color="darker"
            IconLeft={Icon}
            disabled={!canShare}
            onPress={go}
            style={styles.button}
          >
            {t(caption)}
          </IconButton>
        ))}
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: 12,
    padding: SCREEN_PADDING,
  },
  heading: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 24, textAlign: "center" },
  bar: {
    flexDirection: "row",
    gap: 12,
    ...PAGE_COLUMN,
    paddingTop: 12,
    paddingHorizontal: SCREEN_PADDING,
    borderTopWidth: 1,
  },
  button: { flexGrow: 1, flexShrink: 1, flexBasis: 0 },
});
