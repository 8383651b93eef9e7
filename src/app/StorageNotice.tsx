import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { Notice } from "@/ui/parts/Notice";
import { useUserStore } from "@/user/accounts/useUserStore";
import { readSavedStateAgain } from "./savedState";

/** In place of the app while the saved accounts can't be read: an empty wallet would look like a lost one. */
export function StorageNotice({ isDamaged }: { isDamaged: boolean }) {
  const { t } = useTranslation();
  const words = isDamaged ? "storageDamaged" : "storageUnreachable";
  return (
    <Notice title={t(`own:${words}.title`)} message={t(`own:${words}.message`)}>
      <Button onPress={readSavedStateAgain}>{t("own:tryAgain")}</Button>
      {isDamaged && (
        <OutlinedButton frame="neutral" onPress={useUserStore.persist.startAnew}>
          {t("own:storageDamaged.startAnew")}
        </OutlinedButton>
      )}
    </Notice>
  );
}
