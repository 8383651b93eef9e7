import { Pressable, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { messageOf } from "@/base/errors/messageOf";
import { getVexaSwapUrl } from "@/base/network/endpoints";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { externalLinks } from "@/platform/externalLinks";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { Badge, Card, ValueRow } from "./components/Card";
import { useTradeTheme } from "./components/tradeTheme";
import { TradePage } from "./components/TradePage";
import { TradeText } from "./components/TradeText";

type Entry = { id: string; icon: LineIconName; name: TextKey; about: TextKey };
const DEX: Entry = {
  id: "dex",
  icon: "swap",
  name: "own:earn.exchange.dex",
  about: "own:earn.exchange.dexAbout",
};
const COMING_SOON: readonly Entry[] = [
  {
    id: "cex",
    icon: "bank",
    name: "own:earn.exchange.cex",
    about: "own:earn.exchange.cexAbout",
  },
  {
    id: "p2p",
    icon: "accounts",
    name: "own:earn.exchange.p2p",
    about: "own:earn.exchange.p2pAbout",
  },
  {
    id: "fiat",
    icon: "card",
    name: "own:earn.exchange.fiat",
    about: "own:earn.exchange.fiatAbout",
  },
];

/** Ways to exchange tokens outside the app. */
export function ExchangeScreen() {
  const { t } = useTranslation("tradeAndEarn");
  const { address, networkMode } = useVexaWallet();
  const site = getVexaSwapUrl(networkMode);
  const open = async () => {
    try {
      await externalLinks.open(site);
    } catch (error) {
      console.warn("The exchange's page could not be opened:", messageOf(error));
    }
  };
  return (
    <TradePage>
      <View>
        <TradeText role="heading" variant="title">
          {t("exchange.title")}
        </TradeText>
        <TradeText tone="grey">{t("exchange.description")}</TradeText>
      </View>
      {address && (
        <Card>
          <ValueRow
            label={t("own:earn.exchange.connected")}
            value={truncateWalletAddress(address, 10, 8)}
          />
        </Card>
      )}
      {!!site && <ExchangeOption {...DEX} onPress={() => void open()} />}
      {COMING_SOON.map((entry) => (
        <ExchangeOption key={entry.id} {...entry} />
      ))}
      <TradeText variant="caption" tone="grey">
        {t("own:earn.exchange.advice")}
      </TradeText>
    </TradePage>
  );
}

function ExchangeOption({ icon, name, about, onPress }: Entry & { onPress?: () => void }) {
  const { t } = useTranslation();
  const theme = useTradeTheme();
  return (
    <Pressable
      role="button"
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => (pressed || !onPress) && styles.dimmed}
    >
      <Card>
        <View style={styles.row}>
          <LineIcon name={icon} size={28} color={onPress ? theme.primary : theme.textGrey} />
          <View style={styles.texts}>
            <View style={styles.name}>
              <TradeText variant="strong" tone={onPress ? "light" : "grey"}>
                {t(name)}
              </TradeText>
              {!onPress && <Badge>{t("tradeAndEarn:common.comingSoon")}</Badge>}
            </View>
            <TradeText tone="grey">{t(about)}</TradeText>
          </View>
          {onPress && <LineIcon name="chevronRight" size={20} color={theme.textGrey} />}
        </View>
      </Card>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  dimmed: { opacity: 0.6 },
  row: { flexDirection: "row", alignItems: "center", gap: 14 },
  texts: { flex: 1, gap: 2 },
  name: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 8 },
});
