import { Linking, StyleSheet } from "react-native";
import { WebView } from "react-native-webview";
import type { WebPage as Contract, WebPageProps } from "./types";

const openOutside = (address: string) => {
  if (/^https?:/i.test(address)) Linking.openURL(address).catch(() => undefined);
};

function Page({ title, html, baseOrigin, staysInside, onLoaded }: WebPageProps) {
  return (
    <WebView
      accessibilityLabel={title}
      source={{ html, baseUrl: baseOrigin }}
      originWhitelist={["*"]}
      domStorageEnabled
      thirdPartyCookiesEnabled
      sharedCookiesEnabled
      allowsInlineMediaPlayback
      onLoadEnd={onLoaded}
      onOpenWindow={({ nativeEvent }) => openOutside(nativeEvent.targetUrl)}
      // Frames inside the page go where they like; the page itself, which may use the camera, does not.
      onShouldStartLoadWithRequest={({ url, isTopFrame }) => {
        if (isTopFrame === false || staysInside(url)) return true;
        openOutside(url);
        return false;
      }}
      style={styles.page}
    />
  );
}

export const WebPage = Page satisfies Contract;

const styles = StyleSheet.create({ page: { flex: 1, backgroundColor: "transparent" } });
