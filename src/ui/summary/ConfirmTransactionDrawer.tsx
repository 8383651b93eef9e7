import { useEffect, useRef, type ReactNode } from "react";
import { ScrollView, View } from "react-native";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "../buttons/Button";
import { PAYMENT_SHIELD_MS } from "../layer/Shield";
import { useIsInUse } from "../navigation/screenUse";
import { BottomSheetDrawer } from "../sheets/BottomSheetDrawer";
import { Text } from "../text/Text";
import { drawerColors, drawerStyle, summaryActionStyle } from "./drawerStyle";
import { SummaryCard } from "./SummaryCard";
import { summaryColors } from "./summaryColors";

type Props = {
  visible: boolean;
  onClose: () => void;
  onConfirm: () => void;
  note?: string;
  confirmLabel?: ReactNode;
  confirmDisabled?: boolean;
  confirmPending?: boolean;
  /** The rows that summarize the payment. */
  children?: ReactNode;
};

/** Gives the sheet time to close before the owner opens its next dialog. */
const CONFIRM_DELAY_MS = 350;

/**
 * Asks the user for the final confirmation of a payment. Accepts it at most once each time it opens. Hidden while
 * another screen is on top, for example after the user has opened a second payment link. Otherwise, it would seem to
 * confirm what that screen shows.
 */
export function ConfirmTransactionDrawer({
  visible,
  onClose,
  onConfirm,
  note,
  confirmLabel,
  confirmDisabled = false,
  confirmPending = false,
  children,
}: Props) {
  const { t } = useTranslation("common");
  const { colorMode, colorScheme } = useColorMode();
  const colors = drawerColors[colorMode];
  const isInUse = useIsInUse();
  const hasFired = useRef(false);
  const confirming = useDelayedCall();
  useEffect(() => {
    if (visible) hasFired.current = false;
  }, [visible]);

  const handleConfirm = () => {
    if (hasFired.current) return;
    hasFired.current = true;
    onClose();
    confirming.start(() => {
      // A second tap may have pressed the button under the sheet and opened it again.
      onClose();
      onConfirm();
    }, CONFIRM_DELAY_MS);
  };

  const title = t("wallet:txSummary.confirmTransaction");
  return (
    <BottomSheetDrawer
      visible={visible && isInUse}
      label={title}
      onClose={onClose}
      shieldMs={PAYMENT_SHIELD_MS}
    >
      <ScrollView contentContainerStyle={drawerStyle.content}>
        <View style={[drawerStyle.grabber, { backgroundColor: colors.grabber }]} />
        <Text role="heading" style={[drawerStyle.title, { color: colorScheme.lightestGray }]}>
          {title}
        </Text>
        <SummaryCard>{children}</SummaryCard>
        {!!note && (
          <Text style={[drawerStyle.note, { color: summaryColors[colorMode].faint }]}>{note}</Text>
        )}
        <View style={summaryActionStyle.row}>
          <Button
            color="ghost"
            disabled={confirmPending}
            onPress={onClose}
            style={[summaryActionStyle.button, summaryActionStyle.secondary, colors.back]}
            textStyle={{ color: colors.backText }}
          >
            {t("back")}
          </Button>
          <Button
            disabled={confirmDisabled}
            loading={confirmPending}
            onPress={handleConfirm}
            style={summaryActionStyle.button}
          >
            {confirmLabel ?? t("confirm")}
          </Button>
        </View>
      </ScrollView>
    </BottomSheetDrawer>
  );
}
