import { FlatList } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { toast } from "@/base/toast/toast";
import { i18n } from "@/i18n/i18n";
import { SUPPORTED_LANG_OPTIONS, type LanguageCode } from "@/i18n/languages";
import { useTranslation } from "@/i18n/useTranslation";
import { SelectModalTriggerButtonButton } from "../fields/SelectModalTriggerButtonButton";
import { LineIcon } from "../icons/LineIcon";
import { MODAL_NAMES } from "../modals/modalNames";
import { useModal } from "../modals/useModal";
import { BottomSheetDrawer } from "../sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "../sheets/BottomSheetModalHeader";
import { contentContainerStyle, SelectModalItem } from "../sheets/SelectModalItem";

function GlobeIcon({ size }: { size: number }) {
  const { colorScheme } = useColorMode();
  return <LineIcon name="globe" size={size * 0.8} color={colorScheme.lightestGray} />;
}

/** The row that shows the app's language, and the sheet for changing it. */
export function Languages() {
  const { t } = useTranslation("settings");
  const lang = useAppSettingsStore((state) => state.lang);
  const { open } = useModal(MODAL_NAMES.LANGUAGE);
  return (
    <>
      <SelectModalTriggerButtonButton
        RenderLeftIcon={GlobeIcon}
        title={t("language")}
        currentValueText={SUPPORTED_LANG_OPTIONS.find(({ value }) => value === lang)?.label}
        onPress={open}
      />
      <SelectLanguageModal />
    </>
  );
}

function SelectLanguageModal() {
  const { t } = useTranslation();
  const { bottom } = useSafeAreaInsets();
  const { isOpen, close } = useModal(MODAL_NAMES.LANGUAGE);
  const lang = useAppSettingsStore((state) => state.lang);

  const choose = async (code: LanguageCode) => {
    close();
    try {
      await i18n.changeLanguage(code);
      // While this language was loading, the user may have picked another one.
      if (i18n.language === code) useAppSettingsStore.getState().setLang(code);
    } catch {
      toast.show({ type: "error", text1: t("common:networkLoadFailed") });
    }
  };

  return (
    <BottomSheetDrawer
      visible={isOpen}
      label={t("settings:language")}
      onClose={close}
      maxDynamicContentSize={520}
    >
      <BottomSheetModalHeader title={t("settings:language")} onPressActionButton={close} />
      <FlatList
        role="radiogroup"
        data={SUPPORTED_LANG_OPTIONS}
        keyExtractor={({ value }) => value}
        contentContainerStyle={contentContainerStyle(bottom)}
        renderItem={({ item: { value, label } }) => (
          <SelectModalItem value={value} currentSelected={lang} onPress={() => void choose(value)}>
            {label}
          </SelectModalItem>
        )}
      />
    </BottomSheetDrawer>
  );
}
