import { useTranslation } from "@/i18n/useTranslation";
import { ConfirmModal } from "@/ui/confirm/ConfirmModal";

type Props = { visible: boolean; onCancel: () => void; onContinue: () => void };

/** Where the issuer's code will show, before the card's number does. */
export function BrelDetailsNotice({ visible, onCancel, onContinue }: Props) {
  const { t } = useTranslation("card");
  return (
    <ConfirmModal
      visible={visible}
      title={t("details.noticeTitle")}
      message={t("details.noticeBody")}
      cancelText={t("common:cancel")}
      confirmText={t("common:continue")}
      onCancel={onCancel}
      onConfirm={onContinue}
    />
  );
}
