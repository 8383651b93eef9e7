/*
 * Renders a header's back button. By default it goes back in the navigator, but a given `onPress`
 * replaces that entirely, so such a caller must leave the screen itself.
 */
import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "../buttons/IconTouch";
import { LineIcon } from "../icons/LineIcon";

type Props = { tintColor: string; onPress?: () => void };

export function HeaderBackButton({ tintColor, onPress }: Props) {
  const { t } = useTranslation("common");
  const navigation = useNavigation();
  return (
    <IconTouch aria-label={t("back")} onPress={onPress ?? (() => navigation.goBack())}>
      <LineIcon name="back" size={20} color={tintColor} />
    </IconTouch>
  );
}
