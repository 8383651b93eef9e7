import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "../buttons/IconTouch";
import { LineIcon } from "../icons/LineIcon";
import { useHeaderIconColor } from "./headerStyle";

/** The tabs of all wallets have this button, since a scanned code can be a payment on any chain. */
export function HeaderScanButton() {
  const { t } = useTranslation("common");
  const color = useHeaderIconColor();
  const navigation = useNavigation();
  return (
    <IconTouch aria-label={t("scan")} onPress={() => navigation.navigate("paymentScanner")}>
      <LineIcon name="scan" size={24} color={color} />
    </IconTouch>
  );
}
