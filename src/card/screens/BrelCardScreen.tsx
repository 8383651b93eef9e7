import { useIsFocused, useNavigation } from "@react-navigation/native";
import type { BottomTabNavigationOptions } from "@react-navigation/bottom-tabs";
import { useLayoutEffect, useState } from "react";
import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { BrelCardContent } from "../account/BrelCardContent";
import { BrelCardSectionSwitch, type CardSection } from "../account/BrelCardSectionSwitch";
import { useBrelCardBaseURL } from "../client/cardClient";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { BrelCardHeaderActions } from "../inbox/BrelCardHeaderActions";
import { useBrelRemitSettings } from "../remit/access/useBrelRemitSettings";

const BrelRemitHome = lazyScreen(
  async () => (await import("../remit/home/BrelRemitHome")).BrelRemitHome,
);

type TabNavigation = { setOptions(options: BottomTabNavigationOptions): void };

/** The tab for the payment card and for remittances. */
export function BrelCardScreen() {
  const { t } = useTranslation("navigation");
  const navigation = useNavigation() as unknown as TabNavigation;
  const isFocused = useIsFocused();
  const baseUrl = useBrelCardBaseURL();
  const isHidden = useServerConfigStore(({ serverConfig }) =>
    isFeatureHidden(serverConfig, "norvaneCard"),
  );
  const showInbox = baseUrl !== "" && !isHidden;
  const title = t("screenTitle.card");
  const { visible: hasRemittance } = useBrelRemitSettings();
  const [chosen, setChosen] = useState<CardSection>("card");
  const section = hasRemittance ? chosen : "card";
  useLayoutEffect(() => {
    navigation.setOptions({
      headerTitleAlign: "left",
      headerTitle: hasRemittance
        ? () => <BrelCardSectionSwitch section={section} onChange={setChosen} />
        : title,
      headerLeft: () => null,
      headerRight: () => <BrelCardHeaderActions inboxActive={isFocused} showInbox={showInbox} />,
      headerRightContainerStyle: { flexBasis: "auto" },
    });
  }, [navigation, title, isFocused, showInbox, hasRemittance, section]);

  // Starts over for another account or network, so that nothing is left of the previous one.
  const session = useBrelCardStore((state) => state.session);
  const networkMode = useCurrentAccountNetworkMode();
  if (section === "remit") return <BrelRemitHome embedded />;
  return <BrelCardContent key={[session?.email, session?.baseUrl, networkMode].join("|")} />;
}
