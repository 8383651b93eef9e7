import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useTradeTheme } from "../components/tradeTheme";

export function CloseButton({ onPress }: { onPress: () => void }) {
  const { t } = useTranslation("tradeAndEarn");
  const { textGrey } = useTradeTheme();
  return (
    <IconTouch aria-label={t("bridge.v2.close")} footprint={24} onPress={onPress}>
      <LineIcon name="close" size={22} color={textGrey} />
    </IconTouch>
  );
}
