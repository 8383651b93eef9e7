import { useTranslation } from "@/i18n/useTranslation";
import { useTwoFactorStore } from "@/security/verify/useTwoFactorStore";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { Notice } from "@/ui/parts/Notice";
import { readSavedStateAgain, useDamagedStore } from "./savedState";

/** In place of the app while what it has saved can't be read: an empty wallet would look like a lost one. */
export function StorageNotice() {
  const { t } = useTranslation();
  const damaged = useDamagedStore();
  const whenDamaged = damaged === useTwoFactorStore.persist ? "twoFactorDamaged" : "storageDamaged";
  const words = damaged ? whenDamaged : "storageUnreachable";
  return (
    <Notice title={t(`own:${words}.title`)} message={t(`own:${words}.message`)}>
      <Button onPress={readSavedStateAgain}>{t("own:tryAgain")}</Button>
      {damaged && (
        <OutlinedButton frame="neutral" onPress={damaged.discardDamaged}>
          {t("own:storageDamaged.startAnew")}
        </OutlinedButton>
      )}
    </Notice>
  );
}
