/*
 * Tells the user that loading failed, either as a full notice with a picture or as a one-line
 * alert, each with a button that calls `onRetry`. Neither keeps track of the attempt: they stay
 * until the caller stops rendering them.
 */
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "../buttons/Button";
import { IconButton } from "../buttons/IconButton";
import { LineIcon } from "../icons/LineIcon";
import { RADIUS, SCREEN_PADDING } from "../measures/measures";
import { Text } from "../text/Text";
import { HistoryNotice } from "./HistoryNotice";
import { NoConnection } from "./NoConnection";

/**
 * Defined at module level because it's passed as a component. If it were created during a render,
 * React would see a new type each time and mount the icon again.
 */
const RetryIcon = ({ color }: { color: string }) => (
  <LineIcon name="refresh" size={20} color={color} />
);

/** Shown instead of content that couldn't be loaded, such as a history. */
export function NetworkRetry({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation("wallet");
  return (
    <HistoryNotice
      picture={<NoConnection />}
      title={t("welcome.networkConnectionError")}
      hint={t("welcome.pleaseCheckYour")}
    >
      <IconButton IconLeft={RetryIcon} onPress={onRetry} style={{ paddingHorizontal: 24 }}>
        {t("welcome.retry")}
      </IconButton>
    </HistoryNotice>
  );
}

/**
 * `text` and `action` replace the default wording, so the line can also report other failures.
 */
type LineProps = {
  onRetry: () => void;
  text?: TextKey;
  action?: TextKey;
  /**
   * Applied last, so it can override the margins and the background.
   */
  style?: StyleProp<ViewStyle>;
};

/** The same on one line, shown above content that was loaded earlier. */
export function RetryAboveRows({
  onRetry,
  text = "wallet:welcome.networkConnectionError",
  action = "wallet:welcome.retry",
  style,
}: LineProps) {
  // No namespace here, unlike in `NetworkRetry`, because the keys carry their own:
  // `wallet:welcome.retry`, not `welcome.retry`.
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  return (
    <View role="alert" style={[styles.line, { backgroundColor: colorScheme.darkerGray }, style]}>
      <LineIcon name="alert" size={18} color={colorScheme.text} />
      <Text variant="body" style={styles.said}>
        {t(text)}
      </Text>
      <Button color="ghost" onPress={onRetry} textStyle={styles.retry}>
        {t(action)}
      </Button>
    </View>
  );
}

/**
 * `said` takes all the width that the icon and the button leave, which keeps the button at the end
 * and lets a long text wrap.
 */
const styles = StyleSheet.create({
  line: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    marginTop: 12,
    marginHorizontal: SCREEN_PADDING,
    paddingLeft: 12,
    borderRadius: RADIUS.card,
  },
  said: { flex: 1, paddingVertical: 8 },
  retry: { fontSize: 14 },
});
