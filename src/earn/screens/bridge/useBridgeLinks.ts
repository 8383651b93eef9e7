import { getVexaExplorerUrl } from "@/base/network/vexaNetwork";
import { messageOf } from "@/base/errors/messageOf";
import { useTranslation } from "@/i18n/useTranslation";
import { externalLinks } from "@/platform/externalLinks";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useCopyToast } from "@/ui/copy/useCopyToast";
import { useVexaWallet } from "../../wallet/useVexaWallet";

/** What can be done with the addresses and hashes that show in a short form. */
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
  /** On the layer-2 chain's explorer, where there is one. */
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
