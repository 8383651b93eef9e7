import { useEffect, useImperativeHandle, useRef, useState } from "react";
import { Linking, Platform, StyleSheet } from "react-native";
import { WebView } from "react-native-webview";
import { trackLoads } from "./trackLoads";
import type { ForeignPageProps, OwnPageProps, WebPage as Contract } from "./types";

const openExternally = (url: string) => {
  if (/^https?:/i.test(url)) Linking.openURL(url).catch(() => undefined);
};

const shared = {
  originWhitelist: ["*"],
  domStorageEnabled: true,
  thirdPartyCookiesEnabled: true,
  sharedCookiesEnabled: true,
  allowsInlineMediaPlayback: true,
};

function OwnPage({ title, html, baseOrigin, staysInside, onLoaded }: OwnPageProps) {
  return (
    <WebView
      {...shared}
      accessibilityLabel={title}
      source={{ html, baseUrl: baseOrigin }}
      onLoadEnd={onLoaded}
      onOpenWindow={({ nativeEvent }) => openExternally(nativeEvent.targetUrl)}
      // Frames inside the page may go anywhere. The page itself may not, since it can use the camera.
      onShouldStartLoadWithRequest={({ url, isTopFrame }) => {
        if (isTopFrame === false || staysInside(url)) return true;
        openExternally(url);
        return false;
      }}
      style={styles.page}
    />
  );
}

/** Android reports every navigation as "other". */
const isPress = (navigationType: string) =>
  Platform.OS === "android" ? undefined : navigationType === "click";

/** Frames inside a page with a bridge may only show the page's own origin. */
const isOfPage = (url: string, origin: string) =>
  !/^https?:/i.test(url) || new URL(url).origin === origin;

function ForeignPage(props: ForeignPageProps) {
  const { title, url, userAgent, onLoading, onNavigationRequest, bridge, ref } = props;
  const view = useRef<WebView>(null);
  const [loads] = useState(trackLoads);
  useEffect(() => loads.begin(), [loads, url]);
  useImperativeHandle(
    ref,
    () => ({
      reload: () => {
        loads.begin();
        onLoading?.();
        view.current?.reload();
      },
      submit: ({ script }) => view.current?.injectJavaScript(script),
    }),
    [loads, onLoading],
  );
  const { onHttpError, ...loadEvents } = loads.events(props);
  return (
    <WebView
      {...shared}
      ref={view}
      accessibilityLabel={title}
      source={{ uri: url }}
      userAgent={userAgent}
      setSupportMultipleWindows={false}
      {...loadEvents}
      {...(bridge && {
        injectedJavaScriptBeforeContentLoaded: bridge.script,
        injectedJavaScript: bridge.script,
        mediaPlaybackRequiresUserAction: false,
        onMessage: ({ nativeEvent }) => bridge.onMessage(nativeEvent.data, nativeEvent.url),
        onNavigationStateChange: ({ url }) => bridge.onNavigate(url),
        onHttpError,
        onRenderProcessGone: bridge.onLost,
        onContentProcessDidTerminate: bridge.onLost,
      })}
      renderError={() => <></>}
      onShouldStartLoadWithRequest={({ url: nextUrl, navigationType, isTopFrame }) =>
        bridge && isTopFrame === false
          ? isOfPage(nextUrl, bridge.origin)
          : (onNavigationRequest?.(nextUrl, isPress(navigationType)) ?? true)
      }
      style={styles.page}
    />
  );
}

export const WebPage = ((props) =>
  "html" in props ? <OwnPage {...props} /> : <ForeignPage {...props} />) satisfies Contract;

const styles = StyleSheet.create({ page: { flex: 1, backgroundColor: "transparent" } });
