/*
 * Renders the grid button that opens the settings page, optionally for a particular wallet.
 */
import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "../buttons/IconTouch";
import { GridMenuIcon } from "./GridMenuIcon";

type Props = {
  color: string;
  /** The wallet whose settings open. Defaults to the main wallet. */
  source?: NonNullable<ReactNavigation.RootParamList["settingsPage"]>["source"];
};

/**
 * Without a `source`, `source && { source }` is undefined, so the page opens with no params at
 * all, not with an object whose `source` is undefined.
 */
export function SettingsButton({ color, source }: Props) {
  const { t } = useTranslation("common");
  const navigation = useNavigation();
  return (
    <IconTouch
      aria-label={t("settings")}
      onPress={() => navigation.navigate("settingsPage", source && { source })}
    >
      <GridMenuIcon color={color} />
    </IconTouch>
  );
}
