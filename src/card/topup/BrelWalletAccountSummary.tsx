import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useTranslation } from "@/i18n/useTranslation";
import { SummaryRow } from "@/ui/summary/SummaryRow";

type Props = { accountName?: string; address?: string; showAddress?: boolean };

/** The wallet account that pays for a top-up or receives a withdrawal. */
export function BrelWalletAccountSummary({ accountName, address, showAddress = false }: Props) {
  const { t } = useTranslation("wallet");
  return (
    <>
      <SummaryRow label={t("accountDetails.accountName")} value={accountName ?? "-"} />
      {showAddress && (
        <SummaryRow
          mono
          label={t("editAddressBook.walletAddress")}
          value={address ? truncateWalletAddress(address) : "-"}
        />
      )}
    </>
  );
}
