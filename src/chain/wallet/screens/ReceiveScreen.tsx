import { useRoute, type RouteProp } from "@react-navigation/native";
import { isDAZPseudonymAddress, isDAZPseudonymCTAddress } from "@/base/addresses/addresses";
import { getErrorTransKey } from "@/base/failures/apiFailure";
import { useTranslation } from "@/i18n/useTranslation";
import { LoadingModal } from "@/ui/loading/LoadingModal";
import { useGoHome } from "@/ui/parts/useGoHome";
import { ReceivePage } from "@/ui/receive/ReceivePage";
import { useNvtCoin } from "@/ui/tokens/NvtLogo";
import { OWN_COINS } from "@/ui/tokens/ownCoins";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useRegisterAddress } from "../../accounts/nameQueries";
import type { ReceiveParams, WalletRoutes } from "./routes";

/** The account's address, for the coin or token that is to come in. */
export function ReceiveScreen() {
  const { params = {} } = useRoute<RouteProp<WalletRoutes, "receive">>();
  return params.asset === "NVT" ? <ReceiveToken {...params} /> : <ReceiveKelv />;
}

/** Shown only once the name service knows the account by this address: coins sent before would go astray. */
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

/** Only an address that the whole chain can see takes tokens. */
function ReceiveToken({ nvtSymbol = "NVT", nvtIdentifier = "" }: ReceiveParams) {
  const { t } = useTranslation("wallet");
  const { shortAddress = "" } = useCurrentAccount() ?? {};
  const coin = useNvtCoin(nvtIdentifier);
  const takesTokens = isDAZPseudonymAddress(shortAddress) || isDAZPseudonymCTAddress(shortAddress);
  return (
    <ReceivePage
      title={t("navigation:screenTitle.receiveScreenNVT")}
      token={nvtSymbol}
      fileName="nvt-qr-code"
      coin={coin}
      address={takesTokens ? shortAddress : ""}
      whenMissing={t("nvt.noAddress")}
      canShare={takesTokens}
    />
  );
}
