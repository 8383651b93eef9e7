import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, useLayoutEffect, useState } from "react";
import { formatKelv } from "@/app/base/amounts/kelv";
import { useTranslation } from "@/i18n/useTranslation";
import { useCurrentStatus } from "../../accounts/currentStatus";
import { SendAssetSelector, type SendAssetOption } from "../form/SendAssetSelector";
import { SendForm } from "./SendForm";
import type { SendRoutes } from "./sendRoutes";

const KELV = "KELV";

/** What to send, and the form for it. */
export function SendScreen() {
  const { params } = useRoute<RouteProp<SendRoutes, "send">>();
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const { data: status, isError } = useCurrentStatus();
  const [selectedId, setSelectedId] = useState(KELV);

  // The next screen is there when the form is filled in.
  useEffect(() => void import("./TransactionSummary").catch(() => undefined), []);

  const balanceText = formatKelv(status?.totalBalance ?? status?.txMaxSpendable);
  const options: SendAssetOption[] = [{ id: KELV, symbol: KELV, balanceText, isNVT: false }];

  const symbol = options.find(({ id }) => id === selectedId)?.symbol;
  useLayoutEffect(() => {
    if (symbol) navigation.setOptions({ title: t("send.titleWithSymbol", { symbol }) });
  }, [navigation, t, symbol]);

  return (
    <SendForm
      {...params}
      status={status}
      hasStatusFailed={isError}
      formattedBalance={`${balanceText} KELV`}
      header={
        <SendAssetSelector options={options} selectedId={selectedId} onSelect={setSelectedId} />
      }
    />
  );
}
