import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { externalLinks } from "@/platform/externalLinks";
import { CopyButton } from "@/ui/copy/CopyButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Layer } from "@/ui/layer/Layer";
import { PAGE_COLUMN, RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

type Props = { link: string; onReload: () => void; onClose: () => void };

const HEADER_HEIGHT = 56;

/** Copies or opens the URL that the screen was opened with, or reloads the current page. */
export function PageMenu({ link, onReload, onClose }: Props) {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const { top } = useSafeAreaInsets();
  const iconColor = colorScheme.lightestGray;

  const open = () => {
    onClose();
    externalLinks.open(link).catch(() => undefined);
  };
  const reload = () => {
    onClose();
    onReload();
  };
  return (
    <Layer label={t("own:pageMenu")} onBack={onClose}>
      <Pressable aria-hidden tabIndex={-1} onPress={onClose} style={StyleSheet.absoluteFill} />
      <View style={styles.column}>
        <View
          style={[
            styles.box,
            {
              top: top + HEADER_HEIGHT,
              backgroundColor: colorScheme.bgModal,
              borderColor: colorScheme.modalDivider,
            },
          ]}
        >
          <View style={styles.entry}>
            <View style={styles.icon}>
              <CopyButton value={link} size={20} color={iconColor} />
            </View>
            <Pressable aria-hidden tabIndex={-1} onPress={onClose} style={styles.caption}>
              <Text variant="body" style={{ color: iconColor }}>
                {t("copyURL")}
              </Text>
            </Pressable>
          </View>
          <Entry caption={t("openInBrower")} onPress={open}>
            <LineIcon name="externalLink" size={20} color={iconColor} />
          </Entry>
          <Entry caption={t("reload")} onPress={reload}>
            <LineIcon name="refresh" size={20} color={iconColor} />
          </Entry>
        </View>
      </View>
    </Layer>
  );
}

type EntryProps = { caption: string; onPress: () => void; children: ReactNode };

function Entry({ caption, onPress, children }: EntryProps) {
  const { colorScheme } = useColorMode();
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [
        styles.entry,
        styles.divided,
        { borderColor: colorScheme.modalDivider },
        pressed && styles.pressed,
      ]}
    >
      <View style={styles.icon}>{children}</View>
      <View style={styles.caption}>
        <Text variant="body" style={{ color: colorScheme.lightestGray }}>
          {caption}
        </Text>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1, ...PAGE_COLUMN, pointerEvents: "box-none" },
  box: {
    position: "absolute",
    right: 12,
    minWidth: 200,
    borderWidth: 1,
    borderRadius: RADIUS.control,
  },
  entry: { flexDirection: "row", alignItems: "center", minHeight: TOUCH_SIZE },
  divided: { borderTopWidth: 1 },
  icon: { width: TOUCH_SIZE, alignItems: "center" },
  caption: { flex: 1, justifyContent: "center", minHeight: TOUCH_SIZE, paddingEnd: 16 },
  pressed: { opacity: 0.6 },
});
