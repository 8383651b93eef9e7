import { useIsFocused, useNavigation } from "@react-navigation/native";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { isSameSender, type KeptTransfer } from "../../kept/keptTransfer";
import { useKeptTransfers } from "../../kept/transferShelves";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import { useAnswerFor } from "./useAnswerFor";

type Props = { networkMode: NetworkMode; network: OtherAssetsNetwork; fromAddress: string };

/** What the summary saves with a transfer that it signs. */
export type SummaryData = { summary: OtherAssetsSendSummaryParams };

const summaryIn = ({ data }: KeptTransfer): OtherAssetsSendSummaryParams | undefined =>
  (data as Partial<SummaryData> | undefined)?.summary;

/** The request that a relay may still carry out for this sender. */
async function readRequest({ networkMode, network, fromAddress }: Props) {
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

const WITH_RELAY: readonly OtherAssetsNetwork[] = ["ethereum", "bnb-smart-chain", "tron"];

/** Leads back to a transfer of this sender whose end is not known yet. */
export function TransferGaslessResume(place: Props) {
  const { t } = useTranslation("otherAssets");
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const { networkMode, network, fromAddress } = place;
  const request = useAnswerFor(
    isFocused && WITH_RELAY.includes(network) ? JSON.stringify(place) : undefined,
    () => readRequest(place),
  );
  const sender = { networkMode, network, address: fromAddress };
  const [newest] = useKeptTransfers()
    .filter(
      (kept) =>
        isSameSender(kept.sender, sender) &&
        summaryIn(kept) &&
        !(kept.isOrder && (kept.isSent || kept.isGivenUp)),
    )
    .sort((a, b) => b.signedAt - a.signedAt);
  const params = request ?? (newest && summaryIn(newest));
  if (!params) return null;
  return (
    <Button
      color="ghost"
      onPress={() => navigation.navigate("otherAssetsSendSummary", { ...params, isResumed: true })}
    >
      {t("send.resumeTransfer")}
    </Button>
  );
}
