import { Pressable, StyleSheet } from "react-native";
import { formatNumber } from "@/base/amounts/formatNumber";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { useCopyToast } from "@/ui/copy/useCopyToast";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";
import type { BrelRemitIntentRecord } from "../../client/remitCalls";
import { Hint, Section } from "../../components/Section";
import { remitTime } from "../access/remitTime";
import { IconRow } from "../components/IconRow";

type Props = { intent: BrelRemitIntentRecord; symbol: string; address: string | undefined };

/** How much to pay, to which address, and by when. */
export function PaymentCard({ intent, symbol, address }: Props) {
  const { t } = useTranslation("remit");
  const { colorScheme } = useColorMode();
  const copy = useCopyToast();
  const strong = { color: colorScheme.lightestGray };
  return (
    <Section>
      <Text variant="caption">{t("intent.amountToSend")}</Text>
      <FittedText style={[styles.amount, strong]}>
        {`${formatNumber(intent.amount_tovi)} ${symbol}`}
      </FittedText>
      {address && (
        <>
          <Text variant="caption">{t("intent.depositAddress")}</Text>
          <Pressable
            role="button"
            aria-label={t("common:copy")}
            onPress={() => void copy(address, { message: t("common:copied") })}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <Text selectable variant="mono" style={[styles.address, strong]}>
              {address}
            </Text>
            <LineIcon name="copy" size={18} color={colorScheme.lightBlue} />
          </Pressable>
        </>
      )}
      <IconRow icon="clock">
        <Hint>{t("intent.expiresAt", { time: remitTime(intent.expires_at) })}</Hint>
      </IconRow>
    </Section>
  );
}

const styles = StyleSheet.create({
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 26, lineHeight: 34 },
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: TOUCH_SIZE },
  address: { flex: 1, minWidth: 0, overflowWrap: "anywhere" } as object,
  pressed: { opacity: 0.6 },
});
