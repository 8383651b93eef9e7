import { useTranslation } from "@/i18n/useTranslation";
import { AssetOptionRow } from "@/swap/form/AssetOptionRow";
import { ChoiceSheet } from "@/swap/form/ChoiceSheet";
import { TokenChip } from "@/swap/form/TokenChip";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { assetMeta, BuyAssetIcon } from "../assetMeta";
import type { BuyAsset } from "../purchaseOptions";

/** Leaves room for the amount in the same field. */
export const MAX_CHIP_WIDTH = 196;

type Props = {
  assets: readonly BuyAsset[];
  selectedId: string;
  onChange: (assetId: string) => void;
};

/** Lets the user choose what to buy. */
export function ReceiveTokenSelector({ assets, selectedId, onChange }: Props) {
  const { t } = useTranslation("wallet");
  const networkMode = useCurrentAccountNetworkMode();
  const [isOpen, { on, off }] = useModalToggle();
  const chosen = assets.find(({ id }) => id === selectedId);
  const title = t("swap.selectToken");
  return (
    <>
      <TokenChip
        icon={chosen && <BuyAssetIcon asset={chosen} size={20} />}
        label={chosen ? assetMeta(chosen, networkMode).displaySymbol : "—"}
        name={title}
        maxWidth={MAX_CHIP_WIDTH}
        onPress={on}
      />
      <ChoiceSheet visible={isOpen} title={title} onClose={off}>
        {assets.map((asset) => {
          const { displaySymbol, iconElement } = assetMeta(asset, networkMode);
          return (
            <AssetOptionRow
              key={asset.id}
              icon={iconElement}
              title={displaySymbol}
              selected={asset === chosen}
              onPress={() => {
                onChange(asset.id);
                off();
              }}
            />
          );
        })}
      </ChoiceSheet>
    </>
  );
}
