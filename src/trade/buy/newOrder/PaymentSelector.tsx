import { StyleSheet, View } from "react-native";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { AssetOptionRow } from "@/swap/form/AssetOptionRow";
import { ChoiceSheet } from "@/swap/form/ChoiceSheet";
import { TokenChip } from "@/swap/form/TokenChip";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";
import { resolveTokenChain, TOKEN_CHAIN_STANDARD } from "@/ui/tokens/tokenIcons";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import type { PaymentCurrency } from "../purchaseOptions";
import { MAX_CHIP_WIDTH } from "./ReceiveTokenSelector";
import type { InAppPaymentMethod, PaymentSelection } from "./paymentMethods";

type Props = {
  inApp: readonly InAppPaymentMethod[];
  external: readonly PaymentCurrency[];
  selected: PaymentSelection | undefined;
  onChange: (selection: PaymentSelection) => void;
};

/** Such as "USDT-TRC20". */
function useCaption(currency: PaymentCurrency | undefined): string | undefined {
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore(({ serverConfig }) => serverConfig);
  if (!currency) return undefined;
  const { symbol, chainId } = currency;
  const chain = symbol === "ETH" ? undefined : resolveTokenChain(chainId, networkMode, config);
  const standard = chain && TOKEN_CHAIN_STANDARD[chain];
  return standard ? `${symbol}-${standard}` : symbol;
}

/** Lets the user choose the payment currency and the wallet to pay from. */
export function PaymentSelector({ inApp, external, selected, onChange }: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const [isOpen, { on, off }] = useModalToggle();
  const isOutside = selected?.source === "qr";
  const current = (isOutside ? external : inApp).find(({ id }) => id === selected?.id);
  const caption = useCaption(current);
  const symbol = current?.symbol ?? inApp[0]?.symbol ?? external[0]?.symbol;

  const rowOf = (currency: PaymentCurrency, source: PaymentSelection["source"]) => ({
    key: currency.id,
    icon: <TokenIcon size={36} symbol={currency.symbol} chain={currency.chainId} showChainBadge />,
    title: currency.symbol,
    subtitle: currency.chainName,
    selected: selected?.source === source && selected.id === currency.id,
    onPress: () => {
      onChange({ source, id: currency.id });
      off();
    },
  });
  const section = [styles.section, { color: colorScheme.grayPrimary }];
  return (
    <>
      <TokenChip
        icon={symbol && <TokenIcon size={20} symbol={symbol} />}
        label={caption ?? symbol ?? "—"}
        tag={isOutside ? t("swap.externalTagShort") : undefined}
        name={t("swap.payWith")}
        maxWidth={MAX_CHIP_WIDTH}
        onPress={on}
      />
      <ChoiceSheet visible={isOpen} title={t("swap.payWith")} onClose={off} maxHeight={560}>
        {inApp.length > 0 && <Text style={section}>{t("swap.inApp")}</Text>}
        {inApp.map(({ balance, sufficient, ...currency }) => {
          const { key, ...row } = rowOf(currency, "inapp");
          return (
            <AssetOptionRow
              key={key}
              {...row}
              disabled={!sufficient}
              right={<Balance text={`${balance} ${currency.symbol}`} isShort={!sufficient} />}
            />
          );
        })}
        {external.length > 0 && (
          <View>
            <Text style={section}>{t("swap.externalWallet")}</Text>
            <Text style={[styles.note, { color: colorScheme.grayPrimary }]}>
              {t("swap.externalWalletDesc")}
            </Text>
          </View>
        )}
        {external.map((currency) => {
          const { key, ...row } = rowOf(currency, "qr");
          return <AssetOptionRow key={key} {...row} />;
        })}
      </ChoiceSheet>
    </>
  );
}

function Balance({ text, isShort }: { text: string; isShort: boolean }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const red = useErrorColor();
  return (
    <View style={styles.balance}>
      <Text style={[styles.amount, { color: colorScheme.lightestGray }]}>{text}</Text>
      {isShort && (
        <Text style={[styles.note, { color: red }]}>{t("swap.insufficientBalance")}</Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  section: {
    marginTop: 8,
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 16,
    letterSpacing: 0.4,
    textTransform: "uppercase",
  },
  balance: { flexShrink: 1, alignItems: "flex-end" },
  amount: { fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18, textAlign: "right" },
  note: { fontFamily: "Manrope", fontSize: 12, lineHeight: 16 },
});
