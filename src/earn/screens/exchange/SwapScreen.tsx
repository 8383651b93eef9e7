import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { usePoolPositions } from "../../exchange/usePoolPositions";
import { usePoolStats } from "../../exchange/usePoolStats";
import { useVexaWallet } from "../../wallet/useVexaWallet";
import { Choices } from "../components/Choices";
import { TradePage } from "../components/TradePage";
import { PoolTab } from "./PoolTab";
import { SwapTab } from "./SwapTab";

/** The exchange of the layer-2 chain. */
export function SwapScreen() {
  const { t } = useTranslation("tradeAndEarn");
  const { networkMode, address } = useVexaWallet();
  const [tab, setTab] = useState<"swap" | "pool">("swap");
  const positions = usePoolPositions();
  const stats = usePoolStats();
  return (
    <TradePage
      header={
        <Choices
          isBar
          label={t("swap.title")}
          choices={[
            { id: "swap", caption: t("swap.title") },
            { id: "pool", caption: t("pool.title") },
          ]}
          chosen={tab}
          onChoose={setTab}
        />
      }
      onRefresh={
        tab === "pool" ? () => Promise.all([positions.refetch(), stats.refetch()]) : undefined
      }
    >
      {/* Switching tabs keeps what the user chose and typed. Switching to another wallet or network resets it. */}
      <View key={`${networkMode}${address}`}>
        <View style={[styles.tab, tab !== "swap" && styles.hidden]}>
          <SwapTab />
        </View>
        <View style={[styles.tab, tab !== "pool" && styles.hidden]}>
          <PoolTab positions={positions} stats={stats} />
        </View>
      </View>
    </TradePage>
  );
}

const styles = StyleSheet.create({ tab: { gap: 16 }, hidden: { display: "none" } });
