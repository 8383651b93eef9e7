import { useState } from "react";
import { useUnmountedRef } from "@/base/async/useUnmountedRef";
import { StyleSheet, View } from "react-native";
import { messageOf } from "@/base/errors/messageOf";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useButtonPair } from "@/ui/buttons/useButtonPair";
import { Dialog } from "@/ui/layer/Dialog";
import { Shield } from "@/ui/layer/Shield";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { HighlightedAddress } from "@/ui/text/HighlightedAddress";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { getChainName, getSupportedChainIds } from "../chains";
import type { SessionProposal } from "../kit/events";
import { shortenText } from "../request/shownText";
import { showDappToast } from "../request/showDappToast";
import { useWalletConnectStore } from "../useWalletConnectStore";
import { walletConnectService } from "../walletConnectService";
import { DappText } from "./DappText";

/** A longer name could make the toast cover the DApp's first request. */
const MAX_TOAST_NAME = 40;

/** Asks the user whether to connect a DApp. Needs a new `key` for each proposal. */
export function SessionProposalModal({ proposal }: { proposal: SessionProposal }) {
  const { t } = useTranslation("dappConnection");
  const { colorScheme } = useColorMode();
  const address = useVexaAccount(useCurrentAccount()?.name)?.address;
  const [isBusy, setIsBusy] = useState(false);
  const [isHidden, setIsHidden] = useState(false);
  const unmountedRef = useUnmountedRef();
  const { name, url } = proposal.params.proposer.metadata;
  const strong = { color: colorScheme.lightestGray };
  const pair = useButtonPair();

  const handleReject = () => {
    // It's too late to reject once an approval is in progress, so this only hides the dialog.
    if (isBusy) return setIsHidden(true);
    walletConnectService
      .rejectSession(proposal)
      .catch(() => useWalletConnectStore.getState().dropProposal(proposal.id));
    return undefined;
  };
  const handleApprove = async () => {
    if (!address) return showDappToast("error", t("sessionProposal.noVexaAccount"));
    setIsBusy(true);
    try {
      await walletConnectService.approveSession(proposal, address, getSupportedChainIds());
      showDappToast(
        "success",
        t("sessionProposal.connectedTo", { name: shortenText(name, MAX_TOAST_NAME) }),
      );
    } catch (error) {
      showDappToast("error", t("sessionProposal.connectionFailed"), messageOf(error));
    }
    if (!unmountedRef.current) {
      setIsBusy(false);
      setIsHidden(false);
    }
    return undefined;
  };
  const title = t("sessionProposal.title");
  return (
    <Dialog
      visible={!isHidden}
      label={title}
      onBack={handleReject}
      contentStyle={styles.rows}
      buttons={
        <>
          {isBusy ? (
            <View style={styles.busy}>
              <LoadingIndicator size="large" />
            </View>
          ) : (
            <View style={pair.row}>
              <OutlinedButton frame="neutral" style={pair.button} onPress={handleReject}>
                {t("sessionProposal.reject")}
              </OutlinedButton>
              <Button disabled={!address} style={pair.button} onPress={() => void handleApprove()}>
                {t("sessionProposal.approve")}
              </Button>
            </View>
          )}
          <Shield />
        </>
      }
    >
      <Text variant="h3" role="heading" style={[strong, styles.centred]}>
        {title}
      </Text>
      <View>
        {/* A long name must not push the rest out of view. */}
        <Text variant="h2" numberOfLines={2} style={[strong, styles.centred]}>
          {shortenText(name)}
        </Text>
        <DappText variant="body" style={styles.centred}>
          {url}
        </DappText>
      </View>
      <View>
        <Text variant="caption">{t("sessionProposal.requestedChains")}</Text>
        <Text variant="body" style={strong}>
          {getSupportedChainIds().map(getChainName).join(", ")}
        </Text>
      </View>
      <View>
        <Text variant="caption">{t("sessionProposal.connectingWith")}</Text>
        {address ? (
          <HighlightedAddress
            truncate
            address={address}
            highlightStart={6}
            highlightEnd={4}
            style={styles.address}
          />
        ) : (
          <Text variant="body" style={strong}>
            {t("sessionProposal.noVexaAccount")}
          </Text>
        )}
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  centred: { textAlign: "center" },
  rows: { gap: 16 },
  address: { fontFamily: "IBMPlexMono", fontSize: 14, lineHeight: 20 },
  busy: { justifyContent: "center", minHeight: TOUCH_SIZE },
});
