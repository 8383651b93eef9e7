/*
 * Renders the header of the buying screens, with a way home on the left and a way to the orders on
 * the right.
 */
import { useNavigation } from "@react-navigation/native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { DismissKeyboardHeader } from "@/ui/header/DismissKeyboardHeader";
import { HeaderBackButton } from "@/ui/header/HeaderBackButton";
import { headerTint } from "@/ui/header/headerStyle";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useGoHome } from "@/ui/navigation/useGoHome";

/** The back button opens the wallet that receives the coins. */
export function KavoHeader({ assetId }: { assetId: string | undefined }) {
  const { t } = useTranslation("navigation");
  const tint = headerTint[useColorMode().colorMode];
  const navigation = useNavigation();
  const goHome = useGoHome();
  // These two ids lead to "vexa". Every other id, and also undefined when no asset is known yet,
  // falls through to "wallet". The comparison is exact and case-sensitive, so another asset that
  // belongs to "vexa" has to be added here.
  const home = assetId === "DORU" || assetId === "DORUs" ? "vexa" : "wallet";
  return (
    <DismissKeyboardHeader
      title={t("screenTitle.buyCrypto")}
      headerLeft={<HeaderBackButton tintColor={tint} onPress={() => goHome(home)} />}
      headerRight={
        <IconTouch
          aria-label={t("screenTitle.orders")}
          onPress={() => navigation.navigate("kavoOrders")}
        >
          <LineIcon name="list" size={22} color={tint} />
        </IconTouch>
      }
    />
  );
}
