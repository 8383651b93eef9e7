import { useTranslation } from "@/i18n/useTranslation";
import { WalletInvitation } from "@/ui/accounts/WalletInvitation";

type Props = { onCreateFromKelv: () => void; loading?: boolean };

/** Invites an account without a wallet on the layer-2 chain to open it. */
export function VexaSetup({ onCreateFromKelv, loading = false }: Props) {
  const { t } = useTranslation("vexa");
  return (
    <WalletInvitation
      heading={t("setupHeading")}
      text={t("createFromKelv")}
      subText={t("createFromKelvSubtitle")}
      loading={loading}
      onPress={onCreateFromKelv}
    />
  );
}
