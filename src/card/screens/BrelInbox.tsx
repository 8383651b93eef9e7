import { useIsFocused } from "@react-navigation/native";
import { format } from "date-fns/format";
import { useEffect, useEffectEvent } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { toDate } from "@/base/dates/txDateTime";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { NetworkRetry } from "@/ui/history/NetworkRetry";
import { QueryBoundary } from "@/ui/loading/QueryBoundary";
import { hiddenRefreshControlProps } from "@/ui/refresh/hiddenRefreshControlProps";
import { RefreshControl } from "@/ui/refresh/RefreshControl";
import { Text } from "@/ui/text/Text";
import { BREL_MESSAGE_OTP, type BrelMessage } from "../client/cardSchemas";
import { brelFailure } from "../client/cardClient";
import { BrelNotificationSettings } from "../inbox/BrelNotificationSettings";
import { useBrelInbox } from "../inbox/useBrelInbox";
import { pageContent } from "../components/pageContent";
import { Hint, Section } from "../components/Section";

/** The service's messages: codes and everything else. */
export function BrelInbox() {
  const { t } = useTranslation("card");
  const inbox = useBrelInbox(useIsFocused());
  const { answer, messages, unreadIds, loading } = inbox;
  const markAll = useEffectEvent(() => inbox.markAllRead());
  // Opening the inbox marks all messages as read. Those that arrive while it's open are shown as new.
  useEffect(() => markAll(), [loading]);
  return (
    <ScrollView
      // Focusable, so that the arrow keys can scroll a page with nothing to press.
      tabIndex={0}
      contentContainerStyle={pageContent}
      refreshControl={
        <RefreshControl
          refreshing={false}
          onRefresh={() => void inbox.refetch()}
          {...hiddenRefreshControlProps}
        />
      }
    >
      <BrelNotificationSettings />
      <QueryBoundary
        needs={inbox.isSignedIn ? [answer] : []}
        describe={(error) => brelFailure(error).detail}
        failed={(retry) => <NetworkRetry onRetry={retry} />}
        isEmpty={messages.length === 0}
        empty={
          <Text variant="body" style={styles.empty}>
            {t("inbox.empty")}
          </Text>
        }
      >
        {messages.map((message) => (
          <Message key={message.id} message={message} isNew={unreadIds.includes(message.id)} />
        ))}
      </QueryBoundary>
    </ScrollView>
  );
}

function Message({ message, isNew }: { message: BrelMessage; isNew: boolean }) {
  const { colorScheme } = useColorMode();
  const { type, title, content, created_at: created = "" } = message;
  const time = toDate(created);
  const strong = { color: colorScheme.lightestGray };
  return (
    <Section style={isNew && [styles.unread, { borderLeftColor: colorScheme.primary }]}>
      <View style={styles.top}>
        <Text numberOfLines={2} style={[styles.title, strong]}>
          {title}
        </Text>
        {isNew && <View style={[styles.dot, { backgroundColor: colorScheme.primary }]} />}
      </View>
      <Text selectable variant="body" style={type === BREL_MESSAGE_OTP && [styles.code, strong]}>
        {content}
      </Text>
      <Hint>{time ? format(time, "dd MMM yyyy, h:mm a") : created}</Hint>
    </Section>
  );
}

const styles = StyleSheet.create({
  empty: { padding: 24, textAlign: "center" },
  unread: { borderLeftWidth: 4 },
  top: { flexDirection: "row", alignItems: "center", gap: 8 },
  title: { flexShrink: 1, fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  code: { fontFamily: "IBMPlexMono_500", fontSize: 24, lineHeight: 32, letterSpacing: 3 },
});
