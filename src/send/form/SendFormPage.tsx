import { useEffect, useImperativeHandle, useRef, type ReactNode, type Ref } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { dismissOnDrag } from "@/ui/keyboard/dismissOnDrag";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { TradeSubmitFooter } from "@/ui/layout/TradeSubmitFooter";
import { FADING_END } from "@/ui/layout/fadingEnd";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";

export type SendFormHandle = {
  /** What opens at the end of the form comes into view with the next change of its height. */
  showEnd: () => void;
};

type Props = {
  ref?: Ref<SendFormHandle>;
  canSend: boolean;
  onSend: () => void;
  /** It is being found out whether the payment can go on. */
  isChecking?: boolean;
  /** Of the button; "Send" without it. */
  caption?: string;
  /** Said at the end of the parts: it scrolls into view. */
  lastMessage?: string;
  /** Above the button, where it is in sight however long the form is. */
  note?: ReactNode;
  children: ReactNode;
};

/** A send form: its parts scroll, its button stays in reach. */
export function SendFormPage({
  ref,
  canSend,
  onSend,
  isChecking = false,
  caption,
  lastMessage,
  note,
  children,
}: Props) {
  const { t } = useTranslation("wallet");
  const { formScroll, keyboardHeight } = useFormScroll();
  const isEndWanted = useRef(false);
  useImperativeHandle(ref, () => ({
    showEnd: () => {
      isEndWanted.current = true;
    },
  }));
  const onContentSizeChange = () => {
    if (isEndWanted.current) formScroll.ref.current?.scrollToEnd();
    isEndWanted.current = false;
  };
  const { ref: scroll } = formScroll;
  useEffect(() => {
    if (lastMessage) requestAnimationFrame(() => scroll.current?.scrollToEnd());
  }, [lastMessage, scroll]);
  return (
    <View style={styles.page}>
      <ScrollView
        {...formScroll}
        onContentSizeChange={onContentSizeChange}
        keyboardDismissMode={dismissOnDrag}
        style={FADING_END}
        contentContainerStyle={[styles.parts, { paddingBottom: 24 + keyboardHeight }]}
      >
        {children}
      </ScrollView>
      <TradeSubmitFooter
        label={caption ?? t("send.send")}
        canSubmit={canSend}
        isSubmitting={isChecking}
        onPress={onSend}
        note={note}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, ...PAGE_COLUMN },
  parts: { padding: SCREEN_PADDING, gap: 14 },
});
