import { useMemo, useState } from "react";
import { StyleSheet, View } from "react-native";
import { parseChatScript, type ChatScript } from "@/base/config/chatScript";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { WebPage } from "@/platform/webPage";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { useLeaveWhen } from "@/ui/navigation/useLeaveWhen";
import { buildChatHtml, staysInChat } from "../support/chatPage";

/** The support chat from the remote configuration. If there's none, the screen closes. */
export function SupportChatWebView() {
  const { language } = useTranslation();
  const scriptUrl = useServerConfigStore((state) => state.serverConfig?.supportChatScriptUrl);
  const isConfigSettled = useServerConfigStore(
    ({ status }) => status === "ready" || status === "error",
  );
  const script = useMemo(() => parseChatScript(scriptUrl), [scriptUrl]);
  const isMissing = isConfigSettled && !script;
  useLeaveWhen(isMissing);
  if (isMissing) return null;
  if (!script) return <Waiting />;
  return <Chat key={`${script.url} ${language}`} script={script} language={language} />;
}

function Chat({ script, language }: { script: ChatScript; language: string }) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const [isLoaded, setIsLoaded] = useState(false);
  const notReached = t("common:networkUnstable");
  const html = useMemo(
    () => buildChatHtml(script, language, notReached),
    [script, language, notReached],
  );
  return (
    <View style={[styles.page, { backgroundColor: colorScheme.background }]}>
      <WebPage
        title={t("navigation:screenTitle.supportChat")}
        html={html}
        baseOrigin={script.baseOrigin}
        staysInside={(url) => staysInChat(url, script)}
        onLoaded={() => setIsLoaded(true)}
      />
      {!isLoaded && <Waiting />}
    </View>
  );
}

const Waiting = () => (
  <View style={styles.waiting}>
    <LoadingIndicator size="large" />
  </View>
);

const styles = StyleSheet.create({
  page: { flex: 1 },
  waiting: { ...StyleSheet.absoluteFill, alignItems: "center", justifyContent: "center" },
});
