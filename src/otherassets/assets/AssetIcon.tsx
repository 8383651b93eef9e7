import {
  type OtherAssetsAssetId,
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import { TokenIcon } from "@/ui/tokens/TokenIcon";

type Props = {
  /** An asset or a network. A network shows the icon of its native coin. */
  asset: OtherAssetsAssetId | OtherAssetsNetwork;
  /** The chain whose badge is shown if the asset is a token. */
  network?: OtherAssetsNetwork;
  size?: number;
};

const isCoin = ({ standard }: { standard: string }) => standard === "";

export function AssetIcon({ asset, network, size = 40 }: Props) {
  const option = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(
    (one) => one.id === asset || (one.network === asset && isCoin(one)),
  );
  return (
    <TokenIcon
      symbol={option?.symbol}
      chain={network}
      size={size}
      showChainBadge={!option || !isCoin(option)}
    />
  );
}
