import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "../buttons/IconTouch";
import { useWayTo } from "../parts/useWayTo";
import { GridMenuIcon } from "./GridMenuIcon";

type Props = {
  color: string;
  /** Whose settings; without it, the main wallet's. */
  source?: string;
};

export function SettingsButton({ color, source }: Props) {
  const { t } = useTranslation("common");
  const openSettings = useWayTo("settingsPage");
  if (!openSettings) return null;
  return (
    <IconTouch
      aria-label={t("settings")}
      onPress={() => openSettings(source === undefined ? undefined : { source })}
    >
      <GridMenuIcon color={color} />
    </IconTouch>
  );
}
