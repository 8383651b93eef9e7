import { useRoute, type RouteProp } from "@react-navigation/native";
import { isDAZPseudonymAddress, isDAZPseudonymCTAddress } from "@/base/addresses/addresses";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { getErrorTransKey } from "@/base/errors/apiError";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { AppColors } from "@/base/theme/palette";
import { receiveQrValue } from "@/contacts/scanning/evmPaymentUri";
import { useTranslation } from "@/i18n/useTranslation";
import { getVexaAsset } from "@/layer2/vexaAssets";
import { LoadingModal } from "@/ui/loading/LoadingModal";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { ReceivePage } from "@/ui/receive/ReceivePage";
import { useNvtCoin } from "@/ui/tokens/NvtLogo";
import { getTokenIconEntry } from "@/ui/tokens/tokenIcons";
import { OWN_COINS } from "@/ui/tokens/ownCoins";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useVexaAccount, useVexaStore } from "@/user/layer2/useVexaStore";
import { useRegisterAddress } from "../../accounts/nameQueries";
import { useNVTDetail } from "../../tokens/tokenQueries";
import type { ReceiveParams, WalletRoutes } from "./routes";

/** Shows the address for receiving a coin or token. */
export function ReceiveScreen() {
  const { params = {} } = useRoute<RouteProp<WalletRoutes, "receive">>();
  if (params.asset === "VEXA") return <ReceiveVexa {...params} />;
  return params.asset === "NVT" ? <ReceiveToken {...params} /> : <ReceiveKelv />;
}

/** Shows the address only once the name service has confirmed it. Coins sent to it before that could get lost. */
function ReceiveKelv() {
  const { t } = useTranslation("wallet");
  const goHome = useGoHome();
  const { kelvAddress, shortAddress = "" } = useCurrentAccount() ?? {};
  const registration = useRegisterAddress(kelvAddress, shortAddress);
  const { data, isLoading, isError, error, apiState } = registration;
  const isConfirmed = shortAddress !== "" && data?.payload?.short_address === shortAddress;
  const reason = t(getErrorTransKey(error) ?? "common:internalError");
  return (
    <ReceivePage
      title={t("navigation:screenTitle.receiveScreen")}
      token="KELV"
      fileName="kelv-qr-code"
      coin={OWN_COINS.kelv}
      address={isConfirmed ? shortAddress : ""}
      isLoading={isLoading}
      whenMissing={t("receive.preparingAddress")}
      canShare={isConfirmed && !isLoading && !isError}
    >
      <LoadingModal
        isOpen={!isConfirmed && (isLoading || isError)}
        statusAPI={apiState}
        loadingText={`⏳ ${t("receive.preparingAddress")}`}
        errorText={`❌ ${reason}`}
        errorSubText={reason}
        onRetry={() => void registration.refetch()}
        onClose={() => goHome("wallet")}
      />
    </ReceivePage>
  );
}

/** Only pseudonym accounts can receive tokens. */
function ReceiveToken({ nvtSymbol, nvtIdentifier = "" }: ReceiveParams) {
  const { t } = useTranslation("wallet");
  const { shortAddress = "" } = useCurrentAccount() ?? {};
  const { data: token } = useNVTDetail(nvtIdentifier);
  const coin = useNvtCoin(nvtIdentifier);
  const takesTokens = isDAZPseudonymAddress(shortAddress) || isDAZPseudonymCTAddress(shortAddress);
  return (
    <ReceivePage
      title={t("navigation:screenTitle.receiveScreenNVT")}
      token={token?.symbol || nvtSymbol || "NVT"}
      fileName="nvt-qr-code"
      coin={coin}
      address={takesTokens ? shortAddress : ""}
      whenMissing={t("nvt.noAddress")}
      canShare={takesTokens}
    />
  );
}

/** The same address receives the layer-2 chain's coin and all of its tokens. */
function ReceiveVexa({ vexaTokenSymbol }: ReceiveParams) {
  const { t } = useTranslation("wallet");
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const address = useVexaAccount(useCurrentAccount()?.name)?.address ?? "";
  const isLoaded = useHasLoaded(useVexaStore);
  // A link may contain a symbol that doesn't exist.
  const symbol = getVexaAsset(vexaTokenSymbol) && vexaTokenSymbol ? vexaTokenSymbol : "VEXA";
  return (
    <ReceivePage
      title={t("receive.titleWithSymbol", { symbol })}
      token={symbol}
      fileName="vexa-qr-code"
      coin={getTokenIconEntry(symbol) ?? OWN_COINS.vexa}
      address={address}
      qrText={receiveQrValue(address, "vexa", networkMode, config)}
      shownChars={{ start: 18, end: 16 }}
      frame={VEXA_FRAME}
      whenMissing={isLoaded ? t("vexa:profile.noAccount") : ""}
      canShare={address !== ""}
    />
  );
}

const VEXA_FRAME = [AppColors.gradientDarkStart, AppColors.gradientDarkEnd] as const;
