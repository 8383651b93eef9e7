import { useTranslation } from "@/i18n/useTranslation";
import { ConfirmModal } from "@/ui/confirm/ConfirmModal";

type Props = { visible: boolean; onCancel: () => void; onContinue: () => void };

/** Tells the user where to find the issuer's verification code, before the card's details are shown. */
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
