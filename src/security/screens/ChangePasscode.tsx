import { useNavigation } from "@react-navigation/native";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useAppLockStore } from "../lock/useAppLockStore";
import { PasscodePage } from "./PasscodePage";
import { usePasscodeSteps } from "./usePasscodeSteps";

const HEADINGS = {
  current: "settings:changePasscode.current",
  create: "settings:changePasscode.create",
  confirm: "settings:changePasscode.confirm",
} satisfies Record<string, TextKey>;

/** Starts over when the wallet locks, and leaves the keyboard to the lock screen. */
export function ChangePasscode() {
  const isLocked = useAppLockStore((state) => state.isLocked);
  return <Steps key={String(isLocked)} autoFocus={!isLocked} />;
}

function Steps({ autoFocus }: { autoFocus: boolean }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { step, entry } = usePasscodeSteps({
    first: "current",
    whenUnmatched: "settings:passcode.unmatched",
    keepsEdits: true,
    onStored: () => {
      if (navigation.isFocused()) navigation.goBack();
    },
  });
  return (
    <PasscodePage
      heading={t(HEADINGS[step])}
      hint={t("settings:changePasscode.hint")}
      entry={entry}
      autoFocus={autoFocus}
    />
  );
}
