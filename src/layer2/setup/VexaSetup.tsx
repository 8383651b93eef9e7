import { useTranslation } from "@/i18n/useTranslation";
import { WalletInvitation } from "@/ui/accounts/WalletInvitation";

type Props = { onCreateFromKelv: () => void; loading?: boolean };

/** Invites the user to create a layer-2 wallet for an account that has none. */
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
