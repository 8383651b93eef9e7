import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { resolveVexaNetwork } from "@/base/network/vexaNetwork";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { CopyButton } from "@/ui/copy/CopyButton";
import { InfoCard, InfoRow } from "@/ui/info/InfoCard";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { NoVexaAccount } from "./NoVexaAccount";

/** The layer-2 address, the main account that it belongs to, and details of the chain. */
export function VexaAccountDetails() {
  const { t } = useTranslation("vexa");
  const account = useCurrentAccount();
  const vexaAccount = useVexaAccount(account?.name);
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  if (!account || !vexaAccount) return <NoVexaAccount text={t("profile.noAccount")} />;
  const network = resolveVexaNetwork(networkMode, config);
  const linked = `${t("profile.linkedAccount")} (${account.name})`;
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <InfoCard title={t("accountSectionTitle")}>
        <Value isFirst isShortened label={t("common:address")} value={vexaAccount.address} />
        <Value isShortened label={linked} value={account.kelvAddress} />
      </InfoCard>
      <InfoCard title={t("accountDetails.rpcHeading")}>
        <InfoRow isFirst label={t("accountDetails.chainId")} value={String(network.chainId)} />
        <InfoRow label={t("accountDetails.chainName")} value={network.chainName} />
        <InfoRow label={t("accountDetails.symbol")} value={network.symbol} />
        <Value label={t("accountDetails.defaultRpcUrl")} value={network.defaultRpcUrl} />
        <Value label={t("accountDetails.explorerUrl")} value={network.explorerUrl} />
      </InfoCard>
    </ScrollView>
  );
}

type Props = {
  label: string;
  value: string | undefined;
  isShortened?: boolean;
  isFirst?: boolean;
};

/**
 * Shows the value below its label, so that it gets the full width. The button copies all of it, even if it's shortened.
 */
function Value({ label, value = "", isShortened = false, isFirst = false }: Props) {
  const { colorScheme } = useColorMode();
  const line = !isFirst && { borderTopWidth: 1, borderTopColor: colorScheme.borderSubtle };
  return (
    <View style={[styles.row, line]}>
      <View style={styles.texts}>
        <Text style={styles.label}>{label}</Text>
        <Text style={[styles.value, { color: colorScheme.lightestGray }]}>
          {(isShortened ? truncateWalletAddress(value, 10, 8) : value) || "-"}
        </Text>
      </View>
      {value !== "" && <CopyButton value={value} size={18} />}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, gap: 24, padding: SCREEN_PADDING, paddingBottom: 32 },
  row: { flexDirection: "row", alignItems: "center", gap: 8, paddingVertical: 10 },
  texts: { flex: 1, gap: 4 },
  label: { fontFamily: "Manrope_500", fontSize: 13, lineHeight: 18 },
  value: { fontFamily: "IBMPlexMono_500", fontSize: 13, lineHeight: 18 },
});
