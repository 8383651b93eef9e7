/*
 * Takes the accounts found by an earlier step from a handover, lists them, and imports them once
 * the user has confirmed and passed verification. The handover is read once and kept in state,
 * then cleared when the screen goes away. If it's empty, the user is sent back to the import
 * screen. Confirming requests verification, which leads to `runImport`, and the task's state
 * drives the loading modal, from which the user can retry, go back, or continue to the wallet.
 */
import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { FlatList, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { useTransactionVerification } from "@/security/verify/useTransactionVerification";
import { Button } from "@/ui/buttons/Button";
import { LineIcon } from "@/ui/icons/LineIcon";
import { LoadingModal } from "@/ui/loading/LoadingModal";
import { RADIUS, SCREEN_PADDING, STEP_COLUMN } from "@/ui/measures/measures";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";
import { foundAccountsHandover } from "../setup/handover";
import { importLegacyAccounts, type FoundAccount } from "../setup/importLegacyAccounts";
import { failureKey, useAccountTask } from "../useAccountTask";
import { useOpenWallet } from "./useOpenWallet";

/** Lets the user review the accounts of a legacy recovery phrase before importing them. */
export function AccountVerification() {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const openWallet = useOpenWallet();
  // The function itself is passed, so React calls it for the first render and keeps the result.
  // Clearing the handover later doesn't affect the list on screen.
  const [found] = useState(foundAccountsHandover.get);
  useEffect(() => {
    // Replaces the whole history, so going back can't return to this empty screen. The last route
    // is the one shown, with home beneath it.
    if (!found) navigation.reset({ routes: [{ name: "home" }, { name: "importAccount" }] });
  }, [found, navigation]);
  // Returns `clear` as the effect's cleanup and doesn't call it here. The found accounts are thus
  // dropped from the handover when the screen unmounts, whether or not they were imported.
  useEffect(() => foundAccountsHandover.clear, []);

  // The check is needed for the type, as the closure is created before the early return below. The
  // button that leads here is rendered only if there are accounts.
  const task = useAccountTask(async () => {
    if (found) await importLegacyAccounts(found.accounts, found.networkMode);
  });
  // Used for the first attempt and for retries. A retry calls it directly, so the user doesn't
  // have to verify again after a failed import.
  const runImport = () => task.start(undefined);
  const { requestVerification, verificationModal, isVerifying } = useTransactionVerification(
    runImport,
    { alwaysRequire: true },
  );
  // Must stay below the hooks, since React needs them to run in the same order on every render.
  if (!found) return null;

  // Undefined if there's no specific text for the error. The modal then gets the general failure
  // text alone.
  const reason = failureKey(task.error);
  const strong = { color: colorScheme.lightestGray };
  // The list uses the sequence numbers as keys, so two found accounts must not share one. The
  // button comes after the list and not in its footer, which keeps it in view however many
  // accounts there are. The modal is permanently open as far as `isOpen` goes, and what it shows
  // depends on the task's state.
  return (
    <View style={[styles.page, { paddingBottom: insets.bottom + 12 }]}>
      <FlatList
        // Nothing in the list is focusable, so the list itself must be. Otherwise, the arrow keys couldn't scroll it.
        tabIndex={0}
        data={found.accounts}
        keyExtractor={({ sequenceNumber }) => String(sequenceNumber)}
        renderItem={({ item }) => <AccountItem {...item} />}
        contentContainerStyle={styles.list}
        ListHeaderComponent={
          <View style={styles.header}>
            <Text role="heading" variant="h2" style={[styles.centred, strong]}>
              {t("wallet:importAccount.accountVerification")}
            </Text>
            <Text variant="body" style={styles.centred}>
              {t(
                "wallet:importAccount.pleaseReviewTheListOfAccountsAssociatedWithYourMnemonicPhraseForAccuracy",
              )}
            </Text>
            <Text variant="h3" style={[styles.yours, strong]}>
              {t("wallet:importAccount.yourAccount")}
            </Text>
          </View>
        }
      />
      <Button loading={isVerifying} onPress={requestVerification}>
        {t("wallet:importAccount.confirmAccounts")}
      </Button>
      {verificationModal}
      <LoadingModal
        isOpen
        statusAPI={task.apiState}
        loadingText={t("common:processing")}
        doneText={t("wallet:importAccount.importAccountSuccess")}
        errorText={t("wallet:createAccount.createAccountFailed")}
        errorSubText={reason && t(reason)}
        onRetry={runImport}
        onClose={openWallet}
        onBack={task.reset}
      />
    </View>
  );
}

/**
 * The address is shortened for display only, and the name is cut to one line, so all cards keep
 * the same shape.
 */
function AccountItem({ sequenceNumber, name, kelvAddress }: FoundAccount) {
  const { colorScheme } = useColorMode();
  const strong = { color: colorScheme.lightestGray };
  return (
    <View style={styles.item}>
      <Text style={[styles.number, strong]}>{`#${sequenceNumber}`}</Text>
      <View
        style={[
          styles.card,
          { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.inputBorder },
        ]}
      >
        <LineIcon name="addressBook" size={24} color={colorScheme.lightestGray} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={[styles.name, strong]}>
            {name}
          </Text>
          <FittedText variant="mono">{truncateWalletAddress(kelvAddress)}</FittedText>
        </View>
      </View>
    </View>
  );
}

/**
 * `flex: 1` on `texts` limits the name and address to the width left beside the icon. Without that
 * limit, a long name could run past the card instead of being cut off.
 */
const styles = StyleSheet.create({
  page: {
    flex: 1,
    gap: 12,
    ...STEP_COLUMN,
    padding: SCREEN_PADDING,
  },
  list: { gap: 16, paddingBottom: 12 },
  header: { gap: 8 },
  centred: { textAlign: "center" },
  yours: { marginTop: 16 },
  item: { gap: 6 },
  number: { paddingLeft: 16, fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 20 },
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: 16,
    padding: 16,
    borderWidth: 1,
    borderRadius: RADIUS.control,
  },
  texts: { flex: 1, gap: 2 },
  name: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 20 },
});
