/*
 * Lists the accounts in a bottom sheet and makes the tapped one current. A tap closes the sheet
 * first; if the account needs an upgrade, the user must then agree before it becomes current and
 * the upgrade screen opens. Reordering a row hands the whole new order to
 * `arrangeDisplayAccounts`. The list and the sheet share one scroll offset. The button below the
 * list leads to account setup instead.
 */
import { useNavigation } from "@react-navigation/native";
import { useRef } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { useAccountRowHeight } from "@/ui/accounts/AccountRow";
import { IconButton } from "@/ui/buttons/IconButton";
import { useLocalConfirm } from "@/ui/confirm/useLocalConfirm";
import { headerTint } from "@/ui/header/headerStyle";
import { LineIcon } from "@/ui/icons/LineIcon";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { accountIdentity, type UserAccount } from "@/user/accounts/account";
import { arrangeDisplayAccounts, useDisplayAccount } from "@/user/accounts/displayAccounts";
import { checkAccountNeedsUpgrade } from "@/user/accounts/needsUpgrade";
import { useCurrentAccount, useUserStore } from "@/user/accounts/useUserStore";
import { DragList } from "./DragList";
import { SelectAccountItem } from "./SelectAccountItem";

const MIN_HEIGHT = 150;
/**
 * Caps the list's height, beyond which it scrolls: with rows 60 high, at most 5 * 60 = 300 is
 * visible, however many accounts there are.
 */
const ROWS_IN_VIEW = 5;

/** The sheet where users switch accounts, reorder them, and add another one. */
export function SelectAccountModal() {
  const { t } = useTranslation("wallet");
  const color = headerTint[useColorMode().colorMode];
  const { isOpen, close } = useModal(MODAL_NAMES.SELECT_ACCOUNT);
  const { confirm, confirmModal } = useLocalConfirm();
  const accounts = useDisplayAccount();
  // Rows are compared with this by reference, so a copy with equal fields wouldn't be marked as in
  // use.
  const inUse = useCurrentAccount();
  const navigation = useNavigation();
  const rowHeight = useAccountRowHeight();
  // `DragList` writes the offset here on scrolling and dragging, and the sheet is given the same
  // ref. As a ref, it changes without rendering the modal again.
  const scrollOffset = useRef(0);
  const title = t("accountOverview.selectAccount");

  const choose = async (account: UserAccount) => {
    // The sheet closes before the question appears. `confirmModal` is rendered beside the sheet,
    // not inside it, so it doesn't depend on the sheet's content.
    close();
    const mustUpgrade = checkAccountNeedsUpgrade(account);
    if (mustUpgrade) {
      const isAgreed = await confirm({
        title: t("accountUpgrade.alertTitle"),
        message: t("accountUpgrade.alertMessage"),
        cancelText: t("common:cancel"),
        confirmText: t("common:confirm"),
      });
      // Nothing has been stored yet, so declining keeps the previous account in use.
      if (!isAgreed) return;
    }
    useUserStore.getState().setCurrentAccount(account.name);
    if (mustUpgrade) navigation.navigate("accountUpgrade");
  };

  return (
    <>
      <BottomSheetDrawer
        visible={isOpen}
        label={title}
        onClose={close}
        contentScrollOffsetRef={scrollOffset}
      >
        <BottomSheetModalHeader title={title} onPressActionButton={close} />
        <View style={[styles.list, { maxHeight: ROWS_IN_VIEW * rowHeight }]}>
          <DragList
            items={accounts}
            keyOf={(account) => `${account.name} ${accountIdentity(account)}`}
            rowHeight={rowHeight}
            scrollOffsetRef={scrollOffset}
            onReorder={arrangeDisplayAccounts}
            renderRow={(account, handle) => (
              <SelectAccountItem
                userName={account.name}
                address={account.shortAddress ?? ""}
                isInUse={account === inUse}
                onPress={() => void choose(account)}
                {...handle}
              />
            )}
          />
        </View>
        <IconButton
          color="ghost"
          IconLeft={() => <LineIcon name="plus" size={20} color={color} />}
          onPress={() => {
            close();
            // The current account stays selected here; only the setup screen is told that this is
            // an additional account.
            navigation.navigate("setUpAccount", { isAddNewAccount: true });
          }}
          style={styles.add}
          textStyle={{ color }}
        >
          {t("accountOverview.addNewAccount")}
        </IconButton>
      </BottomSheetDrawer>
      {confirmModal}
    </>
  );
}

const styles = StyleSheet.create({
  list: { minHeight: MIN_HEIGHT },
  add: { justifyContent: "flex-start", paddingHorizontal: 16, borderRadius: 0 },
});
