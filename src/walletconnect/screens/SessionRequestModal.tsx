import { useNavigation } from "@react-navigation/native";
import { useMemo, useState } from "react";
import { useUnmountedRef } from "@/base/async/useUnmountedRef";
import { Image, StyleSheet, View } from "react-native";
import { isSameAddress } from "@/base/addresses/evmAddress";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { isResolvedVexaChainId } from "@/base/network/vexaNetwork";
import { useTranslation } from "@/i18n/useTranslation";
import { useKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { useTransactionVerification } from "@/security/verify/useTransactionVerification";
import { Button } from "@/ui/buttons/Button";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Dialog } from "@/ui/layer/Dialog";
import { PAYMENT_SHIELD_MS } from "@/ui/layer/Shield";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { HighlightedAddress } from "@/ui/text/HighlightedAddress";
import { StatusBadge } from "@/ui/text/StatusBadge";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useVexaAccount, useVexaStore } from "@/user/layer2/useVexaStore";
import { getChainName, resolveChain } from "../chains";
import type { SessionRequest } from "../kit/events";
import { dismissBusyRequest, closeRequest, executeRequest } from "../request/answerRequest";
import { keptOf } from "../request/keptRequest";
import {
  chainIdOf,
  isTransaction,
  needsPasscode,
  parseRequest,
  signerOf,
} from "../request/parseRequest";
import { shortenText } from "../request/shownText";
import { useWalletConnectStore } from "../useWalletConnectStore";
import { DappText } from "./DappText";
import { describeRequest, type RequestRow, rowsOf, tokenOf } from "./requestRows";
import { useRequestFee } from "./useRequestFee";
import { useTokenDecimals } from "./useTokenDecimals";

/** Asks the user to approve a connected DApp's request. Needs a new `key` for each request. */
export function SessionRequestModal({ request }: { request: SessionRequest }) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const goHome = useGoHome();
  const [isBusy, setIsBusy] = useState(false);
  const unmountedRef = useUnmountedRef();

  const chainId = chainIdOf(request);
  const config = useServerConfigStore((state) => state.serverConfig);
  const parsed = useMemo(
    () => parseRequest(request, (id) => isResolvedVexaChainId(id, config)),
    [request, config],
  );
  const session = useWalletConnectStore((state) =>
    state.activeSessions.find(({ topic }) => topic === request.topic),
  );
  const address = useVexaAccount(useCurrentAccount()?.name)?.address;
  const accounts = useVexaStore((state) => state.accounts);
  /** The account may have been deleted since the DApp was connected. */
  const isHere = (wanted: string) =>
    Object.values(accounts).some((account) => isSameAddress(account?.address, wanted));
  const signer = signerOf(parsed, session, address);
  const kept = keptOf(useKeptTransfers(), request);
  const decimals = useTokenDecimals(chainId, tokenOf(parsed));

  const { requestVerification, verificationModal, isVerifying } = useTransactionVerification(run);
  const isGuarded =
    needsPasscode(parsed) && signer.is === "current" && resolveChain(chainId) !== null;
  const { toSign, maxFee, isAwaited } = useRequestFee(request, parsed, {
    address,
    kept,
    canSign: isGuarded,
    isPressed: isVerifying || isBusy,
  });
  const rowContext = { t, chainId, decimals, maxFee };

  async function run() {
    setIsBusy(true);
    await executeRequest(request, toSign);
    if (!unmountedRef.current) setIsBusy(false);
  }
  const handleSign = () => (isGuarded ? requestVerification() : void run());
  const leave = () => (navigation.canGoBack() ? navigation.goBack() : goHome());
  const handleReject = () => (isBusy ? dismissBusyRequest(request) : closeRequest(request));

  const { name, icons } = session?.peer.metadata ?? {};
  const title = name || "Unknown DApp";
  const strong = { color: colorScheme.lightestGray };
  return (
    <>
      <Dialog
        visible
        label={title}
        onBack={handleReject}
        shieldMs={PAYMENT_SHIELD_MS}
        head={
          <View style={styles.head}>
            <DappIcon url={icons?.[0]} />
            <View style={styles.names}>
              {/* A long name must not push the request out of view. */}
              <Text variant="h3" role="heading" numberOfLines={2} style={strong}>
                {shortenText(title)}
              </Text>
              <StatusBadge {...strong} backgroundColor={AppColors.primaryGhost}>
                {getChainName(chainId)}
              </StatusBadge>
            </View>
            <IconTouch
              aria-label={t("common:announcement.close")}
              disabled={isBusy && parsed.kind === "transaction" && parsed.needsBroadcast}
              style={styles.close}
              onPress={handleReject}
            >
              <LineIcon name="close" size={24} color={colorScheme.lightestGray} />
            </IconTouch>
          </View>
        }
        buttons={
          signer.is === "another" && !isBusy ? (
            <Button onPress={leave}>{t("common:back")}</Button>
          ) : isBusy ? (
            <View style={styles.busy}>
              <LoadingIndicator size="large" />
            </View>
          ) : (
            <Button disabled={isAwaited} onPress={handleSign}>
              {t(`dappConnection:sessionRequest.${isTransaction(parsed) ? "confirm" : "sign"}`)}
            </Button>
          )
        }
      >
        <DappText variant="body" style={strong}>
          {describeRequest(parsed, rowContext)}
        </DappText>
        {rowsOf(parsed, rowContext).map((row, index) => (
          <Row key={index} {...row} />
        ))}
        {kept && !kept.isSent && !isBusy && (
          <Text variant="body" role="status" style={{ color: colorScheme.warningText }}>
            {t("wallet:send.transactionStillUnderProcessing")}
          </Text>
        )}
        {signer.is === "another" && !isBusy && (
          <>
            <Text variant="body" role="status" style={{ color: colorScheme.warningText }}>
              {t("own:connect.anotherAccount")}
            </Text>
            {isHere(signer.address) && (
              <Text variant="body" style={{ color: colorScheme.warningText }}>
                {t("own:connect.switchAccount")}
              </Text>
            )}
            <HighlightedAddress address={signer.address} style={styles.mono} />
          </>
        )}
      </Dialog>
      {verificationModal}
    </>
  );
}

function DappIcon({ url = "" }: { url?: string }) {
  const { colorScheme } = useColorMode();
  const [isMissing, setIsMissing] = useState(false);
  if (/^https?:/i.test(url) && !isMissing) {
    return <Image source={{ uri: url }} style={styles.icon} onError={() => setIsMissing(true)} />;
  }
  return (
    <View style={[styles.icon, styles.letter, { backgroundColor: AppColors.primaryGhost }]}>
      <Text variant="h2" style={{ color: colorScheme.lightestGray }}>
        D
      </Text>
    </View>
  );
}

function Row({ label, value, depth = 0, isAddress = false, isStatus = false }: RequestRow) {
  const { colorScheme } = useColorMode();
  if (isStatus) {
    return (
      <View style={styles.status}>
        <Text variant="body" role="status" style={{ color: colorScheme.lightestGray }}>
          {value}
        </Text>
      </View>
    );
  }
  return (
    <View style={{ marginStart: depth * 12 }}>
      <DappText variant="caption">{label}</DappText>
      {isAddress ? (
        <HighlightedAddress address={value} style={styles.mono} />
      ) : (
        value !== "" && (
          <DappText variant="body" selectable style={{ color: colorScheme.lightestGray }}>
            {value}
          </DappText>
        )
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: "row", gap: 12 },
  names: { flex: 1, alignItems: "flex-start", gap: 6 },
  // Lines up the X, not its touch area, with the right edge of the button below.
  close: { marginTop: -10, marginEnd: -15 },
  icon: { width: 48, height: 48, borderRadius: RADIUS.card },
  letter: { alignItems: "center", justifyContent: "center" },
  mono: { fontFamily: "IBMPlexMono", fontSize: 14, lineHeight: 20 },
  /** As tall as the row that replaces it. */
  status: { minHeight: 36, justifyContent: "center" },
  busy: { minHeight: TOUCH_SIZE, justifyContent: "center" },
});
