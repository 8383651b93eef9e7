import { useRef, useState } from "react";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { messageOf } from "@/base/errors/messageOf";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { isDerivableAccount } from "@/otherassets/derived/walletOwner";
import { systemAlert } from "@/platform/systemAlert";
import type { UserAccount } from "@/user/accounts/account";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { createVexaWallet } from "../derived/ensureDerivedWallets";

/** Creates a main account's layer-2 account, and tells the user whether that worked. */
export function useVexaCreation(account: UserAccount | undefined) {
  const { t } = useTranslation("vexa");
  const networkMode = useCurrentAccountNetworkMode();
  const [isBusy, setIsBusy] = useState(false);
  // Pressing the button twice must create only one account.
  const isRunning = useRef(false);
  const create = async () => {
    if (isRunning.current) return;
    if (!account) return systemAlert.show({ message: t("errors.pleaseCreateKelvAccount") });
    if (!isDerivableAccount(account)) {
      return systemAlert.show({ message: t("errors.mnemonicMissing") });
    }
    isRunning.current = true;
    setIsBusy(true);
    try {
      if (await createVexaWallet(account, networkMode)) {
        toast.show({
          type: "success",
          position: "bottom",
          text1: t("createSuccess"),
          bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
        });
      }
    } catch (error) {
      console.error("Failed to create Vexa account from mnemonic", messageOf(error));
      systemAlert.show({ title: t("errors.createFailed"), message: "" });
    } finally {
      isRunning.current = false;
      setIsBusy(false);
    }
  };
  return { create, isBusy };
}
