/*
 * Shows one of three views for the selected asset: the KELV form, a token's form, or a waiting
 * view with a spinner, a retry button or a message. The selection starts from the route and is
 * then changed by the selector, which is passed to all three views so that the user can always
 * pick something else. A token comes from its own detail query or else from the list of held
 * tokens, and its form opens as soon as either has it.
 */
import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, useLayoutEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { formatKelv } from "@/base/amounts/kelv";
import { useAfterPaint } from "@/base/async/useAfterPaint";
import { hasFailed } from "@/base/query/useApiState";
import { useTranslation } from "@/i18n/useTranslation";
import { SendAssetSelector, type SendAssetOption } from "@/send/form/SendAssetSelector";
import { NetworkRetry } from "@/ui/history/NetworkRetry";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { ensureCurrentServerConfig } from "@/user/accounts/currentServerConfig";
import { useCurrentStatus } from "../../accounts/currentStatus";
import { tokenBalanceText } from "../../tokens/listedTokens";
import type { NvtItem } from "../../tokens/tokenClient";
import {
  useIsNVTOff,
  useIsNVTConfigMissing,
  useNVTDetail,
  useNVTList,
} from "../../tokens/tokenQueries";
import { SendForm } from "./SendForm";
import { SendNvtForm } from "./SendNvtForm";
import type { SendRoutes } from "./sendRoutes";

const KELV = "KELV";

/**
 * A token without a symbol gets an empty one, which also means that the screen's title isn't
 * updated for it.
 */
const optionOf = (token: NvtItem): SendAssetOption => ({
  id: token.identifier,
  symbol: token.symbol ?? "",
  balanceText: tokenBalanceText(token),
  isNVT: true,
});

/** Lets the user choose what to send, and shows the form for it. */
export function SendScreen() {
  const { params } = useRoute<RouteProp<SendRoutes, "send">>();
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  // Cached data is shown first, and refetched after that.
  const isShown = useAfterPaint(true);
  const { data: status, isError } = useCurrentStatus(isShown);
  // The route only sets the first selection. Without an asset in it, the screen starts with KELV.
  const [selectedId, setSelectedId] = useState(params?.assetId ?? KELV);
  const isToken = selectedId !== KELV;
  const { data: list } = useNVTList(isShown);
  const detail = useNVTDetail(selectedId, isToken);
  const isOff = useIsNVTOff();
  const isConfigMissing = useIsNVTConfigMissing();
  const held = list?.NVTs ?? [];
  // The detail is undefined until it's loaded and null if the token wasn't found. In both cases
  // the held list is tried, so a listed token needn't wait for the detail.
  const token = detail.data ?? held.find(({ identifier }) => identifier === selectedId);

  // Preloads the next screen while the user fills in the form.
  useEffect(() => void import("./TransactionSummary").catch(() => undefined), []);

  // Uses the spendable amount if the status has no total, and a dash as long as there is no
  // status.
  const balanceText = status ? formatKelv(status.totalBalance ?? status.txMaxSpendable) : "—";
  const isListed = held.some(({ identifier }) => identifier === selectedId);
  // A selected token that isn't among the held ones is added at the end, so that the selector can
  // show it. One that is already listed isn't added twice.
  const options: SendAssetOption[] = [
    { id: KELV, symbol: KELV, balanceText, isNVT: false },
    ...(token && !isListed ? [...held, token] : held).map(optionOf),
  ];
  // If the node doesn't know the selected token, or the account can't hold it, don't select another one instead: the
  // user might send that one by mistake.
  const symbol = options.find(({ id }) => id === selectedId)?.symbol;
  // Without a symbol the title stays as it was, so it doesn't flash an incomplete text while the
  // token loads.
  useLayoutEffect(() => {
    if (symbol) navigation.setOptions({ title: t("send.titleWithSymbol", { symbol }) });
  }, [navigation, t, symbol]);

  const selector = (
    <SendAssetSelector options={options} selectedId={selectedId} onSelect={setSelectedId} />
  );
  // The parameters come first in the spread, so the props written after them win. Spreading
  // undefined parameters adds nothing.
  if (!isToken) {
    return (
      <SendForm
        {...params}
        status={status}
        hasStatusFailed={isError}
        formattedBalance={status ? `${balanceText} KELV` : balanceText}
        header={selector}
      />
    );
  }
  // The key makes React mount a new form for another token, so an amount typed for one token isn't
  // carried over to the next.
  if (token) {
    return (
      <SendNvtForm
        key={token.identifier}
        token={token}
        addressBook={params?.addressBook}
        header={selector}
      />
    );
  }
  // Failures are checked before the message, so a token isn't called unsendable just because
  // something couldn't be loaded. Retry reloads the configuration if that is missing, and
  // otherwise the detail. A null detail is an answer and ends the wait; an undefined one shows the
  // spinner, unless tokens are off.
  return (
    <View style={styles.waiting}>
      {selector}
      {isConfigMissing || hasFailed(detail) ? (
        <NetworkRetry
          onRetry={() => void (isConfigMissing ? ensureCurrentServerConfig() : detail.refetch())}
        />
      ) : (
        <View style={styles.middle}>
          {detail.data === null || isOff ? (
            <Text role="alert" variant="body" style={styles.centred}>
              {t("own:tokenNotSendable")}
            </Text>
          ) : (
            <LoadingIndicator size={24} />
          )}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  waiting: { flex: 1, ...PAGE_COLUMN, padding: SCREEN_PADDING },
  middle: { flex: 1, justifyContent: "center" },
  centred: { textAlign: "center" },
});
