import type { ReactNode } from "react";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { isUnsignedAmount } from "@/base/amounts/unsignedAmount";
import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { useTranslation } from "@/i18n/useTranslation";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { useAreBalancesKnown } from "@/otherassets/balances/useAreBalancesKnown";
import { MODAL_NAMES, type ModalName } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsBalance } from "@/user/otherAssets/useOtherAssetsStore";
import { AssetOptionRow } from "../form/AssetOptionRow";
import { ChoiceSheet } from "../form/ChoiceSheet";
import { TokenChip } from "../form/TokenChip";
import type { SwapPair } from "../form/knownPairs";
import type { SwapNvtOption } from "../form/useOtherAssetsSwapForm";
import { findSwapAssetId, formatSwapPairLabel, swapChainToNetwork } from "../relay/swapChains";
import { TRADE_NETWORK_DISPLAY_NAME } from "../tradeTerms";

type ChipProps = {
  icon: ReactNode;
  label: string;
  disabled?: boolean;
  modalName: ModalName;
  title: string;
  maxHeight: number;
  /** Receives a function that closes the sheet. */
  children: (close: () => void) => ReactNode;
};

/** Shows the current choice, and opens a sheet with all options. */
function ChoiceChip({ icon, label, disabled, modalName, title, maxHeight, children }: ChipProps) {
  const { isOpen, open, close } = useModal(modalName);
  return (
    <>
      <TokenChip
        maxWidth="100%"
        icon={icon}
        label={label}
        name={title}
        onPress={disabled ? undefined : open}
      />
      <ChoiceSheet visible={isOpen} title={title} onClose={close} maxHeight={maxHeight}>
        {children(close)}
      </ChoiceSheet>
    </>
  );
}

type NvtProps = {
  value: string | undefined;
  onChangeValue: (identifier: string) => void;
  options: readonly SwapNvtOption[];
  disabled?: boolean;
};

export function SwapNvtSelection({ value, onChangeValue, options, disabled }: NvtProps) {
  const { t } = useTranslation("otherAssets");
  const chosen = options.find(({ identifier }) => identifier === value);
  return (
    <ChoiceChip
      icon={<TokenIcon size={22} nvtIdentifier={chosen?.identifier} symbol={chosen?.symbol} />}
      label={chosen?.symbol ?? t("swap.selectNvtPlaceholder")}
      disabled={disabled}
      modalName={MODAL_NAMES.SWAP_SELECT_NVT}
      title={t("swap.dolvNvt")}
      maxHeight={480}
    >
      {(close) =>
        options.map((option) => (
          <NvtOptionRow
            key={option.identifier}
            option={option}
            isChosen={option === chosen}
            onPress={() => {
              onChangeValue(option.identifier);
              close();
            }}
          />
        ))
      }
    </ChoiceChip>
  );
}

type NvtRowProps = { option: SwapNvtOption; isChosen: boolean; onPress: () => void };

function NvtOptionRow({ option, isChosen, onPress }: NvtRowProps) {
  const { identifier, symbol } = option;
  const { data } = useNVTDetail(identifier);
  const decimals = decimalsFromUnitScale(data?.unitScale) ?? option.decimals;
  const balance = data?.availableBalance;
  return (
    <AssetOptionRow
      icon={<TokenIcon size={22} nvtIdentifier={identifier} symbol={symbol} />}
      title={symbol}
      subtitle={truncateWalletAddress(identifier, 6, 6, "…", 12)}
      balanceText={
        isUnsignedAmount(balance) && decimals !== undefined
          ? formatBalanceDisplay(fromBaseUnits(BigInt(balance), decimals))
          : undefined
      }
      selected={isChosen}
      onPress={onPress}
    />
  );
}

type PairProps = {
  value: SwapPair | undefined;
  onChangeValue: (pair: Pick<SwapPair, "chain" | "token">) => void;
  pairs: readonly SwapPair[];
};

/** Selects the stablecoin and its chain. */
export function SwapEvmAssetSelection({ value, onChangeValue, pairs }: PairProps) {
  const { t } = useTranslation("otherAssets");
  return (
    <ChoiceChip
      icon={
        value ? (
          <TokenIcon
            size={24}
            symbol={value.token.toUpperCase()}
            chain={value.chain}
            showChainBadge
          />
        ) : (
          <TokenIcon size={22} symbol="?" />
        )
      }
      label={
        value ? formatSwapPairLabel(value.token, value.chain) : t("swap.selectTokenPlaceholder")
      }
      modalName={MODAL_NAMES.SWAP_SELECT_CHAIN}
      title={t("swap.token")}
      maxHeight={400}
    >
      {(close) =>
        pairs.map((pair) => (
          <PairOptionRow
            key={`${pair.token}:${pair.chain}`}
            pair={pair}
            isChosen={pair === value}
            onPress={() => {
              onChangeValue({ chain: pair.chain, token: pair.token });
              close();
            }}
          />
        ))
      }
    </ChoiceChip>
  );
}

type PairRowProps = { pair: SwapPair; isChosen: boolean; onPress: () => void };

function PairOptionRow({ pair: { chain, token }, isChosen, onPress }: PairRowProps) {
  const accountName = useCurrentAccount()?.name ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const network = swapChainToNetwork(chain)!;
  const assetId = findSwapAssetId(chain, token)!;
  const isKnown = useAreBalancesKnown({ accountName, networkMode }, assetId);
  const balance = useOtherAssetsBalance(accountName, assetId, network, true);
  const symbol = token.toUpperCase();
  return (
    <AssetOptionRow
      icon={<TokenIcon size={36} symbol={symbol} chain={chain} showChainBadge />}
      title={symbol}
      subtitle={TRADE_NETWORK_DISPLAY_NAME[swapChainToNetwork(chain)!]}
      balanceText={isKnown ? formatBalanceDisplay(balance) : "—"}
      selected={isChosen}
      onPress={onPress}
    />
  );
}
