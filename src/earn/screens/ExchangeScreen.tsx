import { Pressable, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { messageOf } from "@/base/failures/messageOf";
import { getVexaSwapUrl } from "@/base/network/endpoints";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { outsideLinks } from "@/platform/outsideLinks";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { Badge, Card, ValueRow } from "./parts/Card";
import { useLook } from "./parts/look";
import { TradePage } from "./parts/TradePage";
import { TradeText } from "./parts/TradeText";

type Entry = { id: string; icon: LineIconName; name: TextKey; about: TextKey };
const DEX: Entry = {
  id: "dex",
  icon: "swap",
  name: "own:earn.exchange.dex",
  about: "own:earn.exchange.dexAbout",
};
const TO_COME: readonly Entry[] = [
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
      await outsideLinks.open(site);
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
      {!!site && <Way {...DEX} onPress={() => void open()} />}
      {TO_COME.map((entry) => (
        <Way key={entry.id} {...entry} />
      ))}
      <TradeText variant="caption" tone="grey">
        {t("own:earn.exchange.advice")}
      </TradeText>
    </TradePage>
  );
}

function Way({ icon, name, about, onPress }: Entry & { onPress?: () => void }) {
  const { t } = useTranslation();
  const look = useLook();
  return (
    <Pressable
      role="button"
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => (pressed || !onPress) && styles.dimmed}
    >
      <Card>
        <View style={styles.row}>
          <LineIcon name={icon} size={28} color={onPress ? look.primary : look.textGrey} />
          <View style={styles.texts}>
            <View style={styles.name}>
              <TradeText variant="strong" tone={onPress ? "light" : "grey"}>
                {t(name)}
              </TradeText>
              {!onPress && <Badge>{t("tradeAndEarn:common.comingSoon")}</Badge>}
            </View>
            <TradeText tone="grey">{t(about)}</TradeText>
          </View>
          {onPress && <LineIcon name="chevronRight" size={20} color={look.textGrey} />}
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
