import { StackActions, useIsFocused, useNavigation } from "@react-navigation/native";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { isSameSender, type KeptTransfer } from "../../kept/keptTransfer";
import { useKeptTransfers } from "../../kept/transferRepositories";
import { transferGaslessChainForNetwork } from "../../relays/transfer/transferPath";
import { type OtherAssetsSendSummaryParams, summaryIn } from "../sendSummaryParams";
import { useAsyncValue } from "./useAsyncValue";

type Place = { networkMode: NetworkMode; network: OtherAssetsNetwork; fromAddress: string };

type Props = Place & {
  /** Set on the summary of a transfer that has to wait. Only the transfers that block it are then offered. */
  waiting?: OtherAssetsSendSummaryParams;
};

/** The saved request from this sender that a relay may still carry out. */
async function readRequest({ networkMode, network, fromAddress }: Place) {
  const { transferSubmissionKey } = await import("../../relays/saved/transferKey");
  const { readGaslessSubmission } = await import("../../relays/saved/submissionStore");
  if (network === "tron") {
    const { tronForwardKey } = await import("../../relays/tron/savedForward");
    return (await readGaslessSubmission(tronForwardKey(networkMode, fromAddress)))?.resumeParams;
  }
  const key = transferSubmissionKey(networkMode, network, fromAddress);
  const saved = await readGaslessSubmission(key);
  const isOwn =
    saved?.body.forward_request.from.toLowerCase() === fromAddress.toLowerCase() && !saved.swapId;
  return isOwn && saved.resumeParams
    ? { ...saved.resumeParams, resumeTransferId: saved.transferId }
    : undefined;
}

const hasRelay = (network: OtherAssetsNetwork) =>
  network === "tron" || transferGaslessChainForNetwork(network) !== undefined;

const isSamePayment = (one: OtherAssetsSendSummaryParams, other: OtherAssetsSendSummaryParams) =>
  one.assetId === other.assetId &&
  one.amount === other.amount &&
  one.address.toLowerCase() === other.address.toLowerCase() &&
  one.buyOrderId === other.buyOrderId;

/** A relay carries out one transfer per sender at a time, and the same payment must not be sent by two methods. */
const isRequestBlocking = (
  request: OtherAssetsSendSummaryParams,
  waiting: OtherAssetsSendSummaryParams,
): boolean => (isSamePayment(request, waiting) ? !waiting.isResumed : waiting.useGasless === true);

const isTransferBlocking = (kept: KeptTransfer, waiting: OtherAssetsSendSummaryParams): boolean =>
  !kept.isSent &&
  (waiting.useGasless
    ? isSamePayment(summaryIn(kept)!, waiting)
    : !kept.isGivenUp && !isSamePayment(summaryIn(kept)!, waiting));

/** Leads back to a transfer of this sender whose outcome isn't known yet. */
export function TransferGaslessResume({ waiting, ...place }: Props) {
  const { t } = useTranslation("otherAssets");
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const { networkMode, network, fromAddress } = place;
  const found = useAsyncValue(
    isFocused && hasRelay(network) ? JSON.stringify(place) : undefined,
    () => readRequest(place),
  );
  const request = found && waiting && !isRequestBlocking(found, waiting) ? undefined : found;
  const sender = { networkMode, network, address: fromAddress };
  const [newest] = useKeptTransfers()
    .filter(
      (kept) =>
        isSameSender(kept.sender, sender) &&
        summaryIn(kept) &&
        !(kept.isOrder && (kept.isSent || kept.isGivenUp)) &&
        (!waiting || isTransferBlocking(kept, waiting)),
    )
    .sort((a, b) => b.signedAt - a.signedAt);
  const params = request ?? (newest && summaryIn(newest));
  if (!params) return null;
  // Opens another summary, so that "Back" returns to the one that has to wait.
  const resume = () =>
    navigation.dispatch(
      StackActions.push("otherAssetsSendSummary", { ...params, isResumed: true }),
    );
  return (
    <Button color="ghost" onPress={resume}>
      {t("send.resumeTransfer")}
    </Button>
  );
}
