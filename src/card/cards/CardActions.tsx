import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { GradientFill } from "@/ui/gradient/GradientFill";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { RADIUS } from "@/ui/measures/measures";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { FittedText } from "@/ui/text/FittedText";
import {
  BREL_FREEZE_REASON_FAILED_AUTHS,
  BREL_FROZEN_BY_USER,
  type BrelCard,
} from "../client/cardSchemas";
import { CARD_ACTION_GRADIENT_DARK, CARD_ACTION_GRADIENT_LIGHT } from "../components/gradients";

type Props = {
  card: BrelCard;
  /** The card is being frozen or unfrozen. */
  isBusy: boolean;
  onTopup: () => void;
  onWithdraw: () => void;
  onFreeze: () => void;
  onUnfreeze: () => void;
};

/** A card's actions, and why it's frozen. */
export function CardActions({ card, isBusy, onTopup, onWithdraw, onFreeze, onUnfreeze }: Props) {
  const { t } = useTranslation("card");
  const isActive = card.status === "ACTIVE";
  const isFrozen = card.status === "FROZEN";
  const isOwnFreeze = isFrozen && card.frozen_by === BREL_FROZEN_BY_USER;
  const isAutoFrozen = isFrozen && card.freeze_reason === BREL_FREEZE_REASON_FAILED_AUTHS;
  return (
    <>
      <View style={styles.actions}>
        <Action icon="plus" label={t("cards.topup")} disabled={!isActive} onPress={onTopup} />
        <Action
          icon="arrowUp"
          label={t("cards.withdraw")}
          disabled={!isActive}
          onPress={onWithdraw}
        />
        <Action
          icon={isOwnFreeze ? "unlock" : "lock"}
          label={t(
            isOwnFreeze ? "cards.unfreeze" : isFrozen ? "cardStatus.FROZEN" : "cards.freeze",
          )}
          isBusy={isBusy}
          disabled={isBusy || !(isActive || isOwnFreeze)}
          onPress={isOwnFreeze ? onUnfreeze : onFreeze}
        />
      </View>
      {isAutoFrozen && <BalanceNotice tone="warning" message={t("freeze.autoFrozen")} />}
      {isFrozen && !isOwnFreeze && <BalanceNotice tone="warning" message={t("freeze.bySupport")} />}
    </>
  );
}

type ActionProps = {
  icon: LineIconName;
  label: string;
  disabled: boolean;
  isBusy?: boolean;
  onPress: () => void;
};

function Action({ icon, label, disabled, isBusy = false, onPress }: ActionProps) {
  const { colorMode, colorScheme } = useColorMode();
  const colors = colorMode === "dark" ? CARD_ACTION_GRADIENT_DARK : CARD_ACTION_GRADIENT_LIGHT;
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={isBusy}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.action,
        { borderColor: colorScheme.borderSubtle },
        disabled && styles.resting,
        pressed && styles.pressed,
      ]}
    >
      <GradientFill colors={colors} direction="diagonal" />
      {/* Without a view around it, the icon would be drawn under the gradient. */}
      <View>
        {isBusy ? (
          <LoadingIndicator size="small" color={colorScheme.lightBlue} />
        ) : (
          <LineIcon name={icon} size={20} color={colorScheme.lightBlue} />
        )}
      </View>
      <FittedText align="center" style={[styles.actionText, { color: colorScheme.lightestGray }]}>
        {label}
      </FittedText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  actions: { flexDirection: "row", gap: 8 },
  action: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: 6,
    minHeight: 68,
    padding: 8,
    overflow: "hidden",
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
  resting: { opacity: 0.58 },
  pressed: { opacity: 0.6 },
  actionText: { fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
});
