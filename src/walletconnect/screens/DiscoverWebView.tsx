import { type RouteProp, useNavigation, useRoute } from "@react-navigation/native";
import { useLayoutEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { outsideLinks } from "@/platform/outsideLinks";
import { WebPage } from "@/platform/webPage";
import type { WebPageHandle } from "@/platform/webPage/types";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { PageMenu } from "./PageMenu";
import type { ConnectRoutes } from "./routes";
import { WebviewFallbackScreen } from "./WebviewFallbackScreen";

/** Some pages show themselves whole only to a browser that they know. */
const USER_AGENT =
  "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Mobile/15E148 Safari/604.1";

/** Without "allow-same-origin": the page has no origin in the browser, not even its own. */
const RIGHTS = "allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox";

/** A page goes on inside the app; what belongs to another app opens there, if the user has asked for it. */
function mayGoTo(address: string, isPress: boolean): boolean {
  if (/^(https?:\/\/|about:)/.test(address)) return true;
  if (isPress) outsideLinks.open(address).catch(() => undefined);
  return false;
}

/** Shows somebody else's page inside the app. It can't speak to the wallet. */
export function DiscoverWebView() {
  const { link, title } = useRoute<RouteProp<ConnectRoutes, "discoverWeb">>().params;
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  const [state, setState] = useState<"loading" | "shown" | "failed">("loading");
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

  const reload = () => {
    setState("loading");
    page.current?.reload();
  };
  return (
    <View style={[styles.page, { backgroundColor: colorScheme.background }]}>
      <WebPage
        ref={page}
        title={name}
        address={link}
        rights={RIGHTS}
        isFetchedFirst
        userAgent={USER_AGENT}
        mayGoTo={mayGoTo}
        onLoading={() => setState("loading")}
        onLoaded={() => setState("shown")}
        onFailed={() => setState("failed")}
      />
      {state !== "shown" && (
        <View style={[styles.cover, { backgroundColor: colorScheme.background }]}>
          {state === "loading" ? (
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
