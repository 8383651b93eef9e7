/*
 * Shows account data from before and after an upgrade in a card that users can expand and copy.
 * Both inputs first pass through one function that picks a few fields and shortens the detector
 * root keys. The visible text and the copied JSON are both built from its result, so neither
 * contains the full keys. A field added to that result is copied at once, but it appears on the
 * screen only when it also gets a line in the text.
 */
import { useState } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { CopyButton } from "@/ui/copy/CopyButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import type { DAZAccount } from "@/user/accounts/account";
import type { GeneratedAccount } from "../../node/dazAccount";

/**
 * Either side can be missing independently of the other. With only one of them, the card still
 * appears.
 */
type Props = { before: DAZAccount | undefined; generated: GeneratedAccount | undefined };

/** The full key gives access to the account's balances. Support only needs enough of it to tell two keys apart. */
const shortenKey = (key: string | undefined) => key && truncateWalletAddress(key, 8, 4);

/**
 * Copies the fields one by one instead of spreading the accounts, since those also carry private
 * keys and the recovery phrase. A missing account becomes null, which stays visible in the copied
 * JSON, whereas undefined fields are dropped from it.
 */
function detailsOf({ before, generated }: Props) {
  return {
    originalAccount: before
      ? {
          name: before.name,
          shortAddress: before.shortAddress,
          detectorRootKey: shortenKey(before.detectorRootKey),
          privacyLevel: before.privacyLevel,
        }
      : null,
    newData: generated
      ? {
          detectorRootKey: shortenKey(generated.detectorRootKey),
          pseudonymCTShort: generated.address.pseudonymCTShort,
          pseudonymCT: generated.address.pseudonymCT,
        }
      : null,
  };
}

function textOf({ originalAccount, newData }: ReturnType<typeof detailsOf>): string {
  // An empty string counts as missing too, so it's shown as "N/A" and not as a blank.
  const line = (label: string, value: string | undefined) => `- ${label}: ${value || "N/A"}`;
  const lines = [
    "Original Account:",
    line("Name", originalAccount?.name),
    line("Short Address", originalAccount?.shortAddress),
    line("Detector Root Key", originalAccount?.detectorRootKey),
    line("Privacy Level", originalAccount?.privacyLevel),
  ];
  // Without new data, this section is left out. A missing original account still gets its four
  // lines, each with "N/A".
  if (newData) {
    lines.push(
      "",
      "New Data:",
      line("Detector Root Key", newData.detectorRootKey),
      line("PseudonymCT Short", newData.pseudonymCTShort),
      line("PseudonymCT", newData.pseudonymCT),
    );
  }
  return lines.join("\n");
}

/** The details that support asks for after a failed upgrade. */
export function UpgradeDetails(props: Props) {
  // The hooks have to run before the early return below, because React needs the same hooks in the
  // same order on each render.
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const [isOpen, setIsOpen] = useState(false);
  const details = detailsOf(props);
  if (!details.originalAccount && !details.newData) return null;
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.inputBorder },
      ]}
    >
      <View style={styles.header}>
        <Pressable
          role="button"
          aria-expanded={isOpen}
          onPress={() => setIsOpen(!isOpen)}
          style={({ pressed }) => [styles.toggle, pressed && styles.pressed]}
        >
          <Text variant="h3" style={[styles.title, { color: colorScheme.lightestGray }]}>
            {t("accountUpgrade.detailInformation")}
          </Text>
          <LineIcon
            name={isOpen ? "chevronUp" : "chevronDown"}
            size={20}
            color={colorScheme.lightestGray}
          />
        </Pressable>
        <CopyButton size={20} value={JSON.stringify(details, null, 2)} />
      </View>
      {isOpen && (
        <ScrollView nestedScrollEnabled style={styles.details}>
          <Text variant="caption">{textOf(details)}</Text>
        </ScrollView>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { alignSelf: "stretch", paddingHorizontal: 12, borderWidth: 1, borderRadius: RADIUS.card },
  header: { flexDirection: "row", alignItems: "center", gap: 12 },
  toggle: { flex: 1, flexDirection: "row", alignItems: "center", gap: 8, minHeight: TOUCH_SIZE },
  pressed: { opacity: 0.6 },
  title: { flex: 1 },
  details: { maxHeight: 200, marginBottom: 12 },
});
