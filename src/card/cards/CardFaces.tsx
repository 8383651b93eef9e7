import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { formatOverviewBalance } from "@/base/amounts/kelv";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { useShownSecret } from "@/security/lock/shownSecret";
import { CopyButton } from "@/ui/copy/CopyButton";
import { GradientFill } from "@/ui/gradient/GradientFill";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";
import type { BrelCard, BrelSecureDetails } from "../client/cardSchemas";
import { CARD_FROZEN_GRADIENT } from "../components/gradients";
import { BrelCardArt } from "./BrelCardArt";
import { lastFourPan } from "./lastFourPan";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

type FaceButtonProps = {
  icon: LineIconName;
  label: string;
  isBusy?: boolean;
  onPress: () => void;
};

const FaceButton = ({ icon, label, isBusy = false, onPress }: FaceButtonProps) => (
  <Pressable
    role="button"
    aria-label={label}
    aria-busy={isBusy}
    disabled={isBusy}
    onPress={onPress}
    style={({ pressed }) => [styles.button, pressed && styles.pressed]}
  >
    {isBusy ? (
      <LoadingIndicator size="small" color={AppColors.white} />
    ) : (
      <LineIcon name={icon} size={18} color={AppColors.white} />
    )}
    <Text style={styles.buttonText}>{label}</Text>
  </Pressable>
);

type FrontProps = {
  card: BrelCard;
  details: BrelSecureDetails | undefined;
  isRevealing: boolean;
  onView: () => void;
};

/** The card's balance and its last four digits. */
export function CardFront({ card, details, isRevealing, onView }: FrontProps) {
  const { t } = useTranslation("card");
  const shown = useShownSecret(details);
  const isFrozen = card.status === "FROZEN";
  return (
    <BrelCardArt>
      <View
        aria-hidden={isFrozen}
        style={[styles.content, isFrozen && styles.untouchable]}
        {...(isFrozen && ({ inert: true } as object))}
      >
        <View>
          <Text style={styles.caption}>{t("cards.balanceLabel")}</Text>
          <Text numberOfLines={1} allowFontScaling={false} style={styles.balance}>
            {`$${formatOverviewBalance(card.last_known_balance ?? "0")}`}
          </Text>
        </View>
        <View style={[styles.bottom, styles.numberLine]}>
          <Text numberOfLines={1} style={styles.mono}>
            {lastFourPan(card.masked_card_number, shown?.card_number)}
          </Text>
          <FaceButton icon="eye" label={t("details.view")} isBusy={isRevealing} onPress={onView} />
        </View>
      </View>
      {isFrozen && (
        <View style={styles.veil}>
          <GradientFill colors={CARD_FROZEN_GRADIENT} direction="diagonal" />
          <Badge icon="lock" text={t("cards.frozen")} isIce />
        </View>
      )}
    </BrelCardArt>
  );
}

type BadgeProps = { icon: LineIconName; text: string; isIce?: boolean };

function Badge({ icon, text, isIce = false }: BadgeProps) {
  const color = isIce ? ICE : AppColors.white;
  return (
    <View style={[styles.badge, isIce && styles.ice]}>
      <LineIcon name={icon} size={18} color={color} />
      <Text style={[styles.badgeText, { color }]}>{text}</Text>
    </View>
  );
}

/** A card that hasn't been issued yet. */
export const CardPlaceholder = (badge: BadgeProps) => (
  <BrelCardArt>
    <View style={styles.centred}>
      <Badge {...badge} />
    </View>
  </BrelCardArt>
);

type ValueProps = {
  label?: string;
  value: string | undefined;
  shown?: string;
  canCopy?: boolean;
  children?: ReactNode;
};

function Value({ label, value, shown = value, canCopy = true }: ValueProps) {
  return (
    <View style={styles.value}>
      {label && <Text style={styles.caption}>{label}</Text>}
      <View style={styles.line}>
        <FittedText style={[styles.mono, styles.strong]}>{shown || "-"}</FittedText>
        {value && canCopy && (
          <CopyButton isSecret value={value} size={16} color={AppColors.white} />
        )}
      </View>
    </View>
  );
}

const MAX_NAME_LENGTH = 10;

/** The card details that an online store asks for. */
export function CardBack({
  details,
  onHide,
}: {
  details: BrelSecureDetails | undefined;
  onHide: () => void;
}) {
  const { t } = useTranslation("card");
  const shown = useShownSecret(details);
  const { card_number: number, expire_date: expiry, cvc, cardholder_name: name } = shown ?? {};
  return (
    <BrelCardArt side="back">
      {/* Tapping the card flips it back to the front. The button is for users who look for one. */}
      <Pressable aria-hidden tabIndex={-1} onPress={onHide} style={StyleSheet.absoluteFill} />
      <View style={[styles.content, styles.back]}>
        <Value
          label={t("details.number")}
          value={number}
          shown={number?.replace(/(.{4})(?=.)/g, "$1 ")}
        />
        <View style={styles.bottom}>
          <Value label={t("details.expiry")} value={expiry} canCopy={false} />
          <Value label={t("details.cvc")} value={cvc} />
          {name && <Value value={name} shown={name.slice(0, MAX_NAME_LENGTH)} />}
        </View>
      </View>
      {/* On the magnetic stripe, where even a small card has room for it. */}
      <View style={styles.onStripe}>
        <FaceButton icon="eyeOff" label={t("common:done")} onPress={onHide} />
      </View>
    </BrelCardArt>
  );
}

const ICE = "#315A7D";

const styles = StyleSheet.create({
  content: { flex: 1, justifyContent: "space-between", padding: 16 },
  untouchable: { pointerEvents: "none" },
  back: { paddingTop: "18%", pointerEvents: "box-none" },
  caption: { color: AppColors.white, fontFamily: "Manrope_500", fontSize: 11, lineHeight: 16 },
  balance: {
    color: AppColors.white,
    fontFamily: "SpaceGrotesk_600",
    fontSize: 30,
    lineHeight: 38,
  },
  bottom: {
    flexDirection: "row",
    alignItems: "flex-end",
    justifyContent: "space-between",
    gap: 8,
    pointerEvents: "box-none",
  },
  // "View" lines up with the number and the card's padding; only its touch area extends past them.
  numberLine: { alignItems: "center", marginRight: -8, marginBottom: -12 },
  onStripe: { position: "absolute", top: "16.5%", right: 8, marginTop: -TOUCH_SIZE / 2 },
  mono: {
    flexShrink: 1,
    color: AppColors.white,
    fontFamily: "IBMPlexMono",
    fontSize: 13,
    lineHeight: 20,
  },
  strong: { fontFamily: "IBMPlexMono_500", fontSize: 15 },
  button: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 8,
  },
  buttonText: { color: AppColors.white, fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  pressed: { opacity: 0.65 },
  value: { flexShrink: 1, pointerEvents: "box-none" },
  line: { flexDirection: "row", alignItems: "center", gap: 4, pointerEvents: "box-none" },
  veil: { ...StyleSheet.absoluteFill, alignItems: "center", justifyContent: "center" },
  centred: { flex: 1, alignItems: "center", justifyContent: "center", padding: 16 },
  badge: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    paddingVertical: 8,
    paddingHorizontal: 14,
    borderRadius: 20,
    backgroundColor: "rgba(2, 2, 2, 0.45)",
  },
  ice: { backgroundColor: "rgba(245, 248, 252, 0.92)" },
  badgeText: { flexShrink: 1, fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
});
