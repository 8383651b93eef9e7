import { useTranslation } from "@/i18n/useTranslation";
import { useTwoFactorStore } from "@/security/verify/useTwoFactorStore";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { Notice } from "@/ui/navigation/Notice";
import { reloadSavedState, useDamagedStore } from "./savedState";

/**
 * Shown instead of the app while its saved data can't be read. An empty wallet would look as if the money were gone.
 */
export function StorageNotice() {
  const { t } = useTranslation();
  const damaged = useDamagedStore();
  const damagedGroup =
    damaged === useTwoFactorStore.persist ? "twoFactorDamaged" : "storageDamaged";
  const textGroup = damaged ? damagedGroup : "storageUnreachable";
  return (
    <Notice title={t(`own:${textGroup}.title`)} message={t(`own:${textGroup}.message`)}>
      <Button onPress={reloadSavedState}>{t("own:tryAgain")}</Button>
      {damaged && (
        <OutlinedButton frame="neutral" onPress={damaged.discardDamaged}>
          {t("own:storageDamaged.startAnew")}
        </OutlinedButton>
      )}
    </Notice>
  );
}
