/*
 * Lists the pairs of both kinds of swap in one sheet, each with its network and the current
 * account's balance. `SwapForm` passes in the merged options and gets the chosen one back through
 * `onSelect`, after which the sheet closes itself. Each row looks up its own balance, and a
 * Thorchain pair that's unavailable stays in the list, disabled, with the reason as its subtitle.
 */
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { useTranslation } from "@/i18n/useTranslation";
import { useAreBalancesKnown } from "@/otherassets/balances/useAreBalancesKnown";
import { AssetOptionRow } from "@/swap/form/AssetOptionRow";
import { ChoiceSheet } from "@/swap/form/ChoiceSheet";
import { findSwapAssetId, swapChainToNetwork } from "@/swap/relay/swapChains";
import { getThorchainCoinMeta } from "@/swap/thorchain/relay/thorchainCoins";
import { counterAssetReasonKey } from "@/swap/thorchain/relay/thorchainErrors";
import { TRADE_NETWORK_DISPLAY_NAME } from "@/swap/tradeTerms";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsBalance } from "@/user/otherAssets/useOtherAssetsStore";
import type { TradePairOption } from "./swapFormState";

type Props = {
  visible: boolean;
  onClose: () => void;
  title: string;
  options: readonly TradePairOption[];
  /**
   * Compared by chain and token rather than by identity, so a rebuilt list of options keeps its
   * mark.
   */
  selected: TradePairOption | undefined;
  onSelect: (option: TradePairOption) => void;
};

/** Lets the user choose the asset on the other side of the swap. */
export function TokenSelectSheet({ visible, onClose, title, options, selected, onSelect }: Props) {
  return (
    <ChoiceSheet visible={visible} title={title} onClose={onClose}>
      {options.map((option) => (
        <PairRow
          key={`${option.chain}:${option.token}`}
          option={option}
          isSelected={option.chain === selected?.chain && option.token === selected.token}
          onPress={() => {
            onSelect(option);
            onClose();
          }}
        />
      ))}
    </ChoiceSheet>
  );
}

type RowProps = { option: TradePairOption; isSelected: boolean; onPress: () => void };

/**
 * A component of its own because it calls hooks for its option. Calling them in the list's `map`
 * would break React's rules as soon as the number of options changed.
 */
function PairRow({ option, isSelected, onPress }: RowProps) {
  const { t } = useTranslation("trade");
  const { chain, token } = option;
  // Undefined for stablecoins, which makes the next two lines fall back to the lookups by chain
  // and token.
  const coin = option.source === "thorchain" ? getThorchainCoinMeta(chain) : undefined;
  const assetId = coin?.nativeAssetId ?? findSwapAssetId(chain, token);
  const network = coin?.walletNetwork ?? swapChainToNetwork(chain);
  const accountName = useCurrentAccount()?.name ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  // Hooks can't be skipped, so without an asset ID they're called with "eth". That balance never
  // reaches the screen: `balanceText` is empty when `assetId` is.
  const isKnown = useAreBalancesKnown({ accountName, networkMode }, assetId ?? "eth");
  const balance = useOtherAssetsBalance(accountName, assetId ?? "eth", network ?? "ethereum", true);
  // Only Thorchain options carry `available`. A stablecoin option is never disabled here.
  const isOff = option.source === "thorchain" && !option.available;
  const reason = isOff ? counterAssetReasonKey(option.reason) : undefined;
  const symbol = token.toUpperCase();
  return (
    <AssetOptionRow
      icon={<TokenIcon size={36} symbol={symbol} chain={chain} showChainBadge />}
      title={symbol}
      subtitle={reason ? t(reason) : network ? TRADE_NETWORK_DISPLAY_NAME[network] : chain}
      balanceText={assetId && (isKnown ? formatBalanceDisplay(balance) : "—")}
      selected={isSelected}
      disabled={isOff}
      onPress={onPress}
    />
  );
}
