import { StyleSheet, View } from "react-native";
import type { DecimalInput } from "@/base/amounts/decimal";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { SvgNorvaneLogoIcon } from "@/ui/brand/SvgNorvaneLogoIcon";
import { AssetRow } from "@/ui/home/AssetRow";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { RADIUS } from "@/ui/measures/measures";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import { NvtLogo } from "@/ui/tokens/NvtLogo";
import { tokenAmount } from "../../tokens/tokenAmount";
import type { UtxoSplitOption } from "./useSplitOptions";

type Props = {
  options: readonly UtxoSplitOption[];
  isLoading: boolean;
  /** The balances couldn't be loaded. */
  hasFailed: boolean;
  selectedIdentifier: string | undefined;
  onSelect: (identifier: string) => void;
};

export function SplitAssetList(props: Props) {
  const { options, isLoading, hasFailed, selectedIdentifier, onSelect } = props;
  const { t } = useTranslation("wallet");
  const { colorMode, colorScheme } = useColorMode();
  const { ground, line } = summaryColors[colorMode];
  const hideBalances = useUIPreferencesStore((state) => state.hideBalances);
  const shown = (amount: DecimalInput, unitScale: number) =>
    maskValue(formatBalanceDisplay(tokenAmount(amount, unitScale)), hideBalances);

  if (options.length === 0) {
    return isLoading ? (
      <LoadingIndicator size="large" />
    ) : (
      <Text variant="body">{t(hasFailed ? "common:networkUnstable" : "utxoSplitting.noNvts")}</Text>
    );
  }
  return (
    <View style={[styles.list, { backgroundColor: ground, borderColor: line }]}>
      {options.map(({ asset, identifier, symbol, name, unitScale, ...amounts }) => (
        <View
          key={identifier}
          style={[
            styles.row,
            identifier === selectedIdentifier && { borderColor: colorScheme.primary },
          ]}
        >
          <AssetRow
            icon={
              asset === "kelv" ? (
                <SvgNorvaneLogoIcon width={32} height={32} />
              ) : (
                <NvtLogo identifier={identifier} size={32} />
              )
            }
            symbol={symbol}
            secondaryLeft={name}
            amount={shown(amounts.totalBalance, unitScale)}
            secondaryRight={t("utxoSplitting.available", {
              amount: shown(amounts.txMaxSpendable, unitScale),
            })}
            accessibilityLabel={symbol}
            onPress={() => onSelect(identifier)}
          />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { borderWidth: 1, borderRadius: RADIUS.card, overflow: "hidden" },
  row: { borderWidth: 1, borderColor: "transparent", borderRadius: RADIUS.card },
});
