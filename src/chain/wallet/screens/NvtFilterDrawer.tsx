import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import {
  SelectModalTriggerButtonButton,
  selectModalTriggerButtonStyle,
} from "@/ui/fields/SelectModalTriggerButtonButton";
import { Switch } from "@/ui/fields/Switch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { Text } from "@/ui/text/Text";

/** What the list of assets leaves out. */
export function NvtFilterDrawer({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const title = t("welcome.filters");
  return (
    <BottomSheetDrawer
      visible={visible}
      label={title}
      onClose={onClose}
      maxDynamicContentSize={280}
    >
      <View style={[styles.grabber, { backgroundColor: colorScheme.darkGray }]} />
      <View style={styles.header}>
        <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
          {title}
        </Text>
        <IconTouch aria-label={t("common:cancel")} onPress={onClose} style={styles.close}>
          <LineIcon name="close" size={20} color={colorScheme.lightestGray} />
        </IconTouch>
      </View>
      <View style={styles.settings}>
        <HideSmallNVTSetting />
      </View>
    </BottomSheetDrawer>
  );
}

function HideSmallNVTSetting() {
  const { t } = useTranslation("settings");
  const isOn = useUIPreferencesStore((state) => state.nvtHideSmallAssets);
  const setIsOn = useUIPreferencesStore((state) => state.setNvtHideSmallAssets);
  return (
    <SelectModalTriggerButtonButton
      title={t("hideSmallNVTAssets")}
      subtitle={t("hideSmallNVTAssetsHint")}
      onPress={() => setIsOn(!isOn)}
      accessibilityRole="switch"
      accessibilityState={{ checked: isOn }}
      RenderLeftIcon={EyeIcon}
      RenderRightIcon={
        <View aria-hidden style={selectModalTriggerButtonStyle.switchWrapper}>
          <Switch toggle={isOn} setToggle={setIsOn} />
        </View>
      }
    />
  );
}

function EyeIcon() {
  const { colorScheme } = useColorMode();
  return <LineIcon name="eyeOff" size={24} color={colorScheme.text} />;
}

const styles = StyleSheet.create({
  grabber: { alignSelf: "center", width: 36, height: 4, marginTop: 8, borderRadius: 2 },
  header: { minHeight: 52, alignItems: "center", justifyContent: "center" },
  title: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 24 },
  settings: { paddingBottom: 16 },
  close: { position: "absolute", right: 8, top: 4 },
});
