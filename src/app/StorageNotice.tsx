import { OWN_NOTICES } from "@/i18n/ownNotices";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { Notice } from "@/ui/parts/Notice";
import { useUserStore } from "@/user/accounts/useUserStore";
import { readSavedStateAgain } from "./savedState";

/** In place of the app while the saved accounts can't be read: an empty wallet would look like a lost one. */
export function StorageNotice({ isDamaged }: { isDamaged: boolean }) {
  const words = isDamaged ? OWN_NOTICES.storageDamaged : OWN_NOTICES.storageUnreachable;
  return (
    <Notice title={words.title} message={words.message}>
      <Button onPress={readSavedStateAgain}>{OWN_NOTICES.tryAgain}</Button>
      {isDamaged && (
        <OutlinedButton frame="neutral" onPress={useUserStore.persist.startAnew}>
          {OWN_NOTICES.storageDamaged.startAnew}
        </OutlinedButton>
      )}
    </Notice>
  );
}
