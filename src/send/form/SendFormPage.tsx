import { useEffect, useImperativeHandle, useRef, type ReactNode, type Ref } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { dismissOnDrag } from "@/ui/keyboard/dismissOnDrag";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { TradeSubmitFooter } from "@/ui/layout/TradeSubmitFooter";
import { FADING_END } from "@/ui/layout/fadingEnd";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";

export type SendFormHandle = {
  /** Call this when something opens at the end of the form. The form scrolls there as soon as its height changes. */
  showEnd: () => void;
};

type Props = {
  ref?: Ref<SendFormHandle>;
  canSend: boolean;
  onSend: () => void;
  /** Shows the button as busy, for example while the payment is being checked. */
  isChecking?: boolean;
  /** The button's text; "Send" by default. */
  caption?: string;
  /** The message that `children` shows at the end of the form. The form scrolls to it when it appears or changes. */
  lastMessage?: string;
  /** Shown above the button, so that it's visible however long the form is. */
  note?: ReactNode;
  children: ReactNode;
};

/** A send form: the fields scroll, and the button stays visible. */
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
