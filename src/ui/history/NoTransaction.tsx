import { useTranslation } from "@/i18n/useTranslation";
import { HistoryNotice } from "./HistoryNotice";
import { SvgNoTransactionIcon } from "./SvgNoTransactionIcon";

/** Shown instead of an empty history. */
export function NoTransaction({ isSyncing = false }: { isSyncing?: boolean }) {
  const { t } = useTranslation("wallet");
  return (
    <HistoryNotice
      picture={<SvgNoTransactionIcon />}
      title={t("welcome.noTransactionsRecordedYet")}
      hint={t(isSyncing ? "welcome.syncingDescription" : "welcome.everySendAndReceive")}
    />
  );
}
