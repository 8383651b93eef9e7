import { useTranslation } from "@/i18n/useTranslation";
import { IconButton } from "../buttons/IconButton";
import { LineIcon } from "../icons/LineIcon";
import { HistoryNotice } from "./HistoryNotice";
import { NoConnection } from "./NoConnection";

const RetryIcon = ({ color }: { color: string }) => (
  <LineIcon name="refresh" size={20} color={color} />
);

/** In place of a history that can't be read. */
export function NetworkRetry({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation("wallet");
  return (
    <HistoryNotice
      picture={<NoConnection />}
      title={t("welcome.networkConnectionError")}
      hint={t("welcome.pleaseCheckYour")}
    >
      <IconButton IconLeft={RetryIcon} onPress={onRetry} style={{ paddingHorizontal: 24 }}>
        {t("welcome.retry")}
      </IconButton>
    </HistoryNotice>
  );
}
