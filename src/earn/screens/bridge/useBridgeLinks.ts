import { getVexaExplorerUrl } from "@/base/network/vexaNetwork";
import { messageOf } from "@/base/errors/messageOf";
import { useTranslation } from "@/i18n/useTranslation";
import { externalLinks } from "@/platform/externalLinks";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useCopyToast } from "@/ui/copy/useCopyToast";
import { useVexaWallet } from "../../wallet/useVexaWallet";

/** Actions for addresses and hashes that are shown shortened. */
export function useBridgeLinks() {
  const { t } = useTranslation("tradeAndEarn");
  const confirm = useConfirm();
  const copyText = useCopyToast();
  const { networkMode, chain } = useVexaWallet();
  const copy = (text: string) => void copyText(text, { message: t("bridge.copySuccess") });
  const showWhole = async (text: string) => {
    const wantsCopy = await confirm({
      title: t("bridge.v2.fullAddress"),
      message: text,
      confirmText: t("common:copy"),
      cancelText: t("bridge.v2.close"),
    });
    if (wantsCopy) copy(text);
  };
  /** Opens the layer-2 chain's explorer, or shows the full text if there's none. */
  const explore = async (kind: "tx" | "address", text: string) => {
    const explorer = chain && getVexaExplorerUrl(networkMode);
    if (!explorer) return showWhole(text);
    try {
      await externalLinks.open(`${explorer}/${kind}/${text}`);
    } catch (error) {
      console.warn("The explorer could not be opened:", messageOf(error));
    }
    return undefined;
  };
  return { copy, showWhole, explore };
}
