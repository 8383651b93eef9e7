import { type RouteProp, useNavigation, useRoute } from "@react-navigation/native";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useConnectError } from "@/base/query/useApiState";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { WebPage } from "@/platform/webPage";
import type { WebPageHandle } from "@/platform/webPage/types";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { handleNavigation } from "./handleNavigation";
import { PageMenu } from "./PageMenu";
import type { ConnectRoutes } from "./routes";
import { WebviewFallbackScreen } from "./WebviewFallbackScreen";

/** Some pages work fully only in browsers that they recognize. */
const USER_AGENT =
  "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Mobile/15E148 Safari/604.1";

/**
 * Leaves out "allow-same-origin", so the browser gives the page an origin that matches no other, not even its own
 * site's.
 */
const SANDBOX_RIGHTS = "allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox";

/** Shows an external page inside the app. It can't communicate with the wallet. */
export function DiscoverWebView() {
  const { link, title } = useRoute<RouteProp<ConnectRoutes, "discoverWeb">>().params;
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  const [state, setState] = useState<"loading" | "shown" | "failed">("loading");
  /** The connection was lost during the latest load or since then, so a failure says nothing about the page. */
  const [isCutOff, setIsCutOff] = useState(false);
  const isOffline = useConnectError() !== undefined;
  if (isOffline && !isCutOff && state !== "shown") setIsCutOff(true);
  const page = useRef<WebPageHandle>(null);

  const name = t(title as TextKey, {
    defaultValue: t(`common:${title}` as TextKey, { defaultValue: title }),
  });
  useLayoutEffect(() => {
    navigation.setOptions({
      title: name,
      headerRight: ({ tintColor = "" }) => (
        <IconTouch aria-label={t("own:pageMenu")} onPress={() => setIsMenuOpen(true)}>
          <LineIcon name="more" size={24} color={tintColor} />
        </IconTouch>
      ),
    });
  }, [navigation, name, t]);

  const begin = () => {
    setState("loading");
    setIsCutOff(false);
  };
  const reload = () => {
    begin();
    page.current?.reload();
  };
  const isReloading = state === "failed" && isCutOff && !isOffline;
  useEffect(() => {
    if (isReloading) page.current?.reload();
  }, [isReloading]);
  return (
    <View style={[styles.page, { backgroundColor: colorScheme.background }]}>
      <WebPage
        ref={page}
        title={name}
        url={link}
        rights={SANDBOX_RIGHTS}
        isFetchedFirst
        userAgent={USER_AGENT}
        onNavigationRequest={handleNavigation}
        onLoading={begin}
        onLoaded={() => setState("shown")}
        onFailed={() => setState("failed")}
      />
      {state !== "shown" && (
        <View style={[styles.cover, { backgroundColor: colorScheme.background }]}>
          {state === "loading" || isReloading ? (
            <LoadingIndicator size="large" />
          ) : (
            <WebviewFallbackScreen onRetry={reload} />
          )}
        </View>
      )}
      {isMenuOpen && (
        <PageMenu link={link} onReload={reload} onClose={() => setIsMenuOpen(false)} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  cover: { ...StyleSheet.absoluteFill, alignItems: "center", justifyContent: "center" },
});
