/*
 * Renders a header button that leads to the support chat. Whether it appears depends on the server
 * configuration in the store, so it can show up after the header has already been rendered.
 */
import { useNavigation } from "@react-navigation/native";
import type { ViewStyle } from "react-native";
import { parseChatScript } from "@/base/config/chatScript";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "../buttons/IconTouch";
import { LineIcon } from "../icons/LineIcon";
import { useHeaderIconColor } from "./headerStyle";

/** Hidden unless the remote configuration has a valid URL for the support chat. */
export function SupportChatButton({ style }: { style?: ViewStyle }) {
  const { t } = useTranslation("common");
  const color = useHeaderIconColor();
  // Reduced to a boolean, since only the existence of a chat matters here. While there's no
  // configuration, undefined is parsed.
  const hasChat = useServerConfigStore(
    ({ serverConfig }) => parseChatScript(serverConfig?.supportChatScriptUrl) !== undefined,
  );
  const navigation = useNavigation();
  // This has to stay below the hooks, which must run in the same order on every render.
  if (!hasChat) return null;
  return (
    <IconTouch
      aria-label={t("support")}
      onPress={() => navigation.navigate("supportChat")}
      style={style}
    >
      <LineIcon name="chat" size={24} color={color} />
    </IconTouch>
  );
}
