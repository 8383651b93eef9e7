import { ScrollView } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode, useSystemColorMode } from "@/base/settings/useColorMode";
import type { ColorMode } from "@/base/theme/palette";
import type { PathIn } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { SelectModalTriggerButtonButton } from "@/ui/fields/SelectModalTriggerButtonButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { contentContainerStyle, SelectModalItem } from "@/ui/sheets/SelectModalItem";

const NAMES = {
  auto: "colorMode.auto",
  light: "colorMode.light",
  dark: "colorMode.dark",
} as const satisfies Record<"auto" | ColorMode, PathIn<"settings">>;

const CHOICES = ["auto", "light", "dark"] as const;
type Choice = (typeof CHOICES)[number];

function ColorModeIcon({ size }: { size: number }) {
  const { colorMode, colorScheme } = useColorMode();
  return (
    <LineIcon
      name={colorMode === "light" ? "sun" : "moon"}
      size={size * 0.8}
      color={colorScheme.lightestGray}
    />
  );
}

/** Shows the app's color mode, and opens a sheet for changing it. */
export function ColorModeSetting() {
  const { t } = useTranslation("settings");
  const chosen = useAppSettingsStore((state) => state.colorMode);
  const systemMode = useSystemColorMode() === "light" ? "light" : "dark";
  const { open } = useModal(MODAL_NAMES.COLOR_MODE);
  return (
    <>
      <SelectModalTriggerButtonButton
        RenderLeftIcon={ColorModeIcon}
        title={t("colorMode.text")}
        currentValueText={
          chosen ? t(NAMES[chosen]) : t("colorMode.colorModeAuto", { mode: t(NAMES[systemMode]) })
        }
        onPress={open}
      />
      <SelectColorModeModal />
    </>
  );
}

function SelectColorModeModal() {
  const { t } = useTranslation("settings");
  const { bottom } = useSafeAreaInsets();
  const { isOpen, close } = useModal(MODAL_NAMES.COLOR_MODE);
  const chosen = useAppSettingsStore((state) => state.colorMode);

  const choose = (choice: Choice) => {
    useAppSettingsStore.getState().setColorMode(choice === "auto" ? undefined : choice);
    close();
  };

  return (
    <BottomSheetDrawer
      visible={isOpen}
      label={t("colorMode.text")}
      onClose={close}
      maxDynamicContentSize={400}
    >
      <BottomSheetModalHeader title={t("colorMode.text")} onPressActionButton={close} />
      <ScrollView role="radiogroup" contentContainerStyle={contentContainerStyle(bottom)}>
        {CHOICES.map((choice) => (
          <SelectModalItem
            key={choice}
            value={choice}
            currentSelected={chosen ?? "auto"}
            onPress={() => choose(choice)}
          >
            {t(NAMES[choice])}
          </SelectModalItem>
        ))}
      </ScrollView>
    </BottomSheetDrawer>
  );
}
