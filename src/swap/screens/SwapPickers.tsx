import type { ReactNode } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { useColorMode } from "@/base/settings/useColorMode";
import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { isUnsignedAmount } from "@/chain/tokens/toviPaymentRules";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { MODAL_NAMES, type ModalName } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useOtherAssetsBalance } from "@/user/otherAssets/useOtherAssetsStore";
import { unitsText, type SwapNvtOption, type SwapPair } from "../form/useSwapForm";
import { findSwapAssetId, formatSwapPairLabel, swapChainToNetwork } from "../relay/swapChains";

const CHAIN_NAMES = { bsc: "Binance Smart Chain", ethereum: "Ethereum", tron: "Tron" };

type ChipProps = {
  icon: ReactNode;
  label: string;
  disabled?: boolean;
  modalName: ModalName;
  title: string;
  maxHeight: number;
  /** Gets the way to close the sheet. */
  children: (close: () => void) => ReactNode;
};

/** A choice, and the sheet with all that can be chosen. */
function ChoiceChip({
  icon,
  label,
  disabled = false,
  modalName,
  title,
  maxHeight,
  children,
}: ChipProps) {
  const { colorScheme } = useColorMode();
  const { isOpen, open, close } = useModal(modalName);
  const [scrolled, listScroll] = useSheetScroll();
  return (
    <>
      <Pressable
        role="button"
        aria-label={`${title}: ${label}`}
        disabled={disabled}
        onPress={open}
        style={({ pressed }) => [
          styles.chip,
          { borderColor: colorScheme.primary },
          (disabled || pressed) && styles.faint,
        ]}
      >
        {icon}
        <Text
          variant="body"
          numberOfLines={1}
          style={[styles.chipText, { color: colorScheme.lightestGray }]}
        >
          {label}
        </Text>
        {!disabled && <LineIcon name="chevronDown" size={16} color={colorScheme.primary} />}
      </Pressable>
      <BottomSheetDrawer
        visible={isOpen}
        label={title}
        onClose={close}
        maxDynamicContentSize={maxHeight}
        contentScrollOffsetRef={scrolled}
      >
        <BottomSheetModalHeader title={title} onPressActionButton={close} />
        <ScrollView {...listScroll} contentContainerStyle={styles.list}>
          {children(close)}
        </ScrollView>
      </BottomSheetDrawer>
    </>
  );
}

type RowProps = {
  icon: ReactNode;
  name: string;
  detail: string;
  balance: string | undefined;
  isChosen: boolean;
  onPress: () => void;
};

function Row({ icon, name, detail, balance, isChosen, onPress }: RowProps) {
  const { colorScheme } = useColorMode();
  return (
    <Pressable
      role="radio"
      aria-checked={isChosen}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { borderColor: isChosen ? colorScheme.primary : colorScheme.darkerGray },
        pressed && styles.faint,
      ]}
    >
      {icon}
      <View style={styles.names}>
        <Text variant="body" style={[styles.name, { color: colorScheme.lightestGray }]}>
          {name}
        </Text>
        <Text variant="body" style={[styles.detail, { color: colorScheme.grayPrimary }]}>
          {detail}
        </Text>
      </View>
      {balance !== undefined && (
        <Text variant="body" style={[styles.name, { color: colorScheme.lightestGray }]}>
          {balance}
        </Text>
      )}
    </Pressable>
  );
}

type NvtProps = {
  value: string | undefined;
  onChangeValue: (identifier: string) => void;
  options: readonly SwapNvtOption[];
  disabled?: boolean;
};

/** Which user token is swapped. */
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

const ENDS = 6;
const shortIdentifier = (identifier: string) =>
  identifier.length <= 2 * ENDS
    ? identifier
    : `${identifier.slice(0, ENDS)}…${identifier.slice(-ENDS)}`;

type NvtRowProps = { option: SwapNvtOption; isChosen: boolean; onPress: () => void };

function NvtOptionRow({ option, isChosen, onPress }: NvtRowProps) {
  const { identifier, symbol } = option;
  const { data } = useNVTDetail(identifier);
  const decimals = decimalsFromUnitScale(data?.unitScale) ?? option.decimals;
  const balance = data?.availableBalance;
  return (
    <Row
      icon={<TokenIcon size={22} nvtIdentifier={identifier} symbol={symbol} />}
      name={symbol}
      detail={shortIdentifier(identifier)}
      balance={
        isUnsignedAmount(balance) && decimals !== undefined
          ? formatBalanceDisplay(unitsText(BigInt(balance), decimals))
          : undefined
      }
      isChosen={isChosen}
      onPress={onPress}
    />
  );
}

type PairProps = {
  value: SwapPair | undefined;
  onChangeValue: (pair: Pick<SwapPair, "chain" | "token">) => void;
  pairs: readonly SwapPair[];
};

/** Against which stablecoin, and on which chain. */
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
  const network = swapChainToNetwork(chain);
  const balance = useOtherAssetsBalance(
    accountName,
    findSwapAssetId(chain, token)!,
    network!,
    true,
  );
  const symbol = token.toUpperCase();
  return (
    <Row
      icon={<TokenIcon size={36} symbol={symbol} chain={chain} showChainBadge />}
      name={symbol}
      detail={CHAIN_NAMES[chain]}
      balance={formatBalanceDisplay(balance)}
      isChosen={isChosen}
      onPress={onPress}
    />
  );
}

const styles = StyleSheet.create({
  chip: {
    flexShrink: 0,
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    minHeight: TOUCH_SIZE,
    maxWidth: "60%",
    paddingHorizontal: 10,
    borderWidth: 1,
    borderRadius: TOUCH_SIZE / 2,
    backgroundColor: "rgba(20, 108, 255, 0.08)",
  },
  chipText: { flexShrink: 1, fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
  faint: { opacity: 0.7 },
  list: { gap: 8, padding: 16 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 60,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderWidth: 1,
    borderRadius: RADIUS.control,
  },
  names: { flex: 1, gap: 2 },
  name: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  detail: { fontSize: 12, lineHeight: 16 },
});
