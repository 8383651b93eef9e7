/*
 * Puts a chat icon in the header that opens the support chat, or renders nothing if there's no
 * chat or no way to it.
 */
import type { ViewStyle } from "react-native";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/kit/buttons/IconTouch";
import { LineIcon } from "@/ui/kit/icons/LineIcon";
import { useWayTo } from "@/ui/kit/parts/useWayTo";
import { useHeaderIconColor } from "./headerStyle";

/** Shows only where the remote configuration names a chat. */
export function SupportChatButton({ style }: { style?: ViewStyle }) {
  const { t } = useTranslation("common");
  const color = useHeaderIconColor();
  // Reduced to a boolean, so other changes of the configuration don't rerender the button. A
  // configuration that hasn't arrived counts as no chat.
  const hasChat = useServerConfigStore((state) => !!state.serverConfig?.supportChatScriptUrl);
  const openChat = useWayTo("supportChat");
  if (!hasChat || !openChat) return null;
  return (
    <IconTouch aria-label={t("support")} onPress={() => openChat()} style={style}>
      <LineIcon name="chat" size={24} color={color} />
    </IconTouch>
  );
}
