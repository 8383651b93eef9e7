import { useNavigation } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { useHeaderIconColor } from "@/ui/header/headerStyle";
import { navHeaderIconStyle } from "@/ui/header/navHeaderIconStyle";
import { SupportChatButton } from "@/ui/header/SupportChatButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import { useBrelInbox } from "./useBrelInbox";

const MAX_BADGE_COUNT = 99;

/** Opens the inbox, and shows the number of unread messages. */
function BrelInboxButton({ active = true }: { active?: boolean }) {
  const { t } = useTranslation("navigation");
  const color = useHeaderIconColor();
  const navigation = useNavigation();
  const { unreadCount } = useBrelInbox(active);
  return (
    <IconTouch
      aria-label={[t("screenTitle.cardInbox"), unreadCount || []].flat().join(", ")}
      onPress={() => navigation.navigate("brelInbox")}
    >
      <View style={navHeaderIconStyle.containerBadged}>
        <LineIcon name="bell" size={24} color={color} />
        {unreadCount > 0 && (
          <View style={navHeaderIconStyle.badge}>
            <Text style={navHeaderIconStyle.badgeText}>
              {unreadCount > MAX_BADGE_COUNT ? `${MAX_BADGE_COUNT}+` : unreadCount}
            </Text>
          </View>
        )}
      </View>
    </IconTouch>
  );
}

type Props = { showInbox: boolean; inboxActive?: boolean };

/** The buttons on the right of the card tab's header. */
export function BrelCardHeaderActions({ showInbox, inboxActive = true }: Props) {
  const { t } = useTranslation("navigation");
  const color = useHeaderIconColor();
  const navigation = useNavigation();
  return (
    <View style={styles.actions}>
      <SupportChatButton />
      {showInbox && <BrelInboxButton active={inboxActive} />}
      <IconTouch
        aria-label={t("screenTitle.settings")}
        onPress={() => navigation.navigate("brelAccountSecurity")}
      >
        <LineIcon name="settings" size={24} color={color} />
      </IconTouch>
    </View>
  );
}

const styles = StyleSheet.create({ actions: { flexDirection: "row", paddingRight: 4 } });
