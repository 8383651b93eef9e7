import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { formatDate } from "@/base/dates/formatDate";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { AIRDROP_CHAIN_DISPLAY_NAME } from "@/swap/tradeTerms";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import type { AirdropRecord } from "../airdrop/airdropClient";
import { rowStyles } from "./OrderRow";
import { labelText } from "./orderRow";
import { airdropStatusLabel, airdropStatusTone } from "./orderStatus";
import { OrderStatusChip } from "./OrderStatusChip";
import { TradeRow } from "./TradeRow";

type Props = { item: AirdropRecord; toviSymbol: string; onOpen: (airdropId: string) => void };

const END_LENGTH = 6;

export const airdropChain = ({ reward }: Pick<AirdropRecord, "reward">): string =>
  AIRDROP_CHAIN_DISPLAY_NAME[reward.chain] ?? reward.chain;

export const airdropAmount = ({ reward }: Pick<AirdropRecord, "reward">): string =>
  `+${reward.amount} ${reward.asset}`;

export function AirdropRow({ item, toviSymbol, onOpen }: Props) {
  const { t, language } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const { status, direction, reward, triggered_at: at, reward_tx_hash: hash } = item;
  const tone = airdropStatusTone(status, colorMode === "dark");
  const time = formatDate({ date: Date.parse(at ?? ""), lng: language, formatTemplate: "p" });
  const title = direction === "buy_tovi" ? "trade:airdrop.titleBuy" : "trade:airdrop.titleSell";
  return (
    <TradeRow
      icon={<TokenIcon symbol={reward.asset} />}
      texts={
        <>
          <Text numberOfLines={1} style={[rowStyles.title, { color: colorScheme.lightestGray }]}>
            {t(title, { symbol: toviSymbol })}
          </Text>
          <Text numberOfLines={1} style={[styles.amount, { color: tone.color }]}>
            {airdropAmount(item)}
          </Text>
          <Text numberOfLines={1} style={[rowStyles.line, { color: colorScheme.text }]}>
            {[airdropChain(item), time].filter(Boolean).join(" · ")}
          </Text>
        </>
      }
      status={
        <View style={styles.end}>
          <OrderStatusChip label={labelText(t, airdropStatusLabel(status))} tone={tone} />
          {!!hash && (
            <Text style={[styles.hash, { color: colorScheme.text }]}>
              {truncateWalletAddress(hash, END_LENGTH, END_LENGTH)}
            </Text>
          )}
        </View>
      }
      onPress={() => onOpen(item.id)}
    />
  );
}

const styles = StyleSheet.create({
  amount: { fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
  end: { alignItems: "center", gap: 4 },
  hash: { fontFamily: "IBMPlexMono", fontSize: 11, lineHeight: 15 },
});
