import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { AssetOptionRow } from "@/swap/form/AssetOptionRow";
import { ChoiceSheet } from "@/swap/form/ChoiceSheet";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";
import { TokenIcon } from "@/ui/tokens/TokenIcon";

type PaymentChoice = {
  id: string;
  symbol: string;
  chainId?: string | number;
  /** The name of the paying wallet's network, or else the service's name for the chain. */
  chainName?: string;
  nvtIdentifier?: string;
  balanceDisplay: string;
  /** Whether the balance covers the payment. */
  sufficient: boolean;
};

type Props = {
  visible: boolean;
  onClose: () => void;
  options: readonly PaymentChoice[];
  selectedId?: string;
  onSelect: (id: string) => void;
};

/** Lets the user choose how to pay for a purchase. Options whose balance is too low can be chosen, too. */
export function PaymentSelectSheet({ visible, onClose, options, selectedId, onSelect }: Props) {
  const { t } = useTranslation("trade");
  const { colorScheme } = useColorMode();
  const red = useErrorColor();
  return (
    <ChoiceSheet visible={visible} title={t("selectSheet.payWith")} onClose={onClose}>
      {options.map(
        ({ id, symbol, chainId, chainName, nvtIdentifier, balanceDisplay, sufficient }) => (
          <AssetOptionRow
            key={id}
            icon={
              <TokenIcon
                size={36}
                symbol={symbol}
                nvtIdentifier={nvtIdentifier}
                chain={chainId}
                showChainBadge
              />
            }
            title={symbol.split("-")[0]!}
            subtitle={chainName}
            right={
              <View>
                <Text style={[styles.balance, { color: colorScheme.lightestGray }]}>
                  {balanceDisplay}
                </Text>
                {!sufficient && (
                  <Text style={[styles.insufficient, { color: red }]}>
                    {t("selectSheet.insufficient")}
                  </Text>
                )}
              </View>
            }
            selected={id === selectedId}
            onPress={() => {
              onSelect(id);
              onClose();
            }}
          />
        ),
      )}
    </ChoiceSheet>
  );
}

const styles = StyleSheet.create({
  balance: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20, textAlign: "right" },
  insufficient: { fontSize: 11, lineHeight: 16, textAlign: "right" },
});
