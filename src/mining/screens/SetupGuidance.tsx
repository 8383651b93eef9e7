/*
 * Lists what a miner needs in order to connect for one profile, along with the payout address. The
 * profile comes from the route's ID, and the host and port come from the list of pools. The two
 * load separately: without the profile nothing is shown, while without a pool only its two rows
 * are left out.
 */
import { useRoute, type RouteProp } from "@react-navigation/native";
import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { truncateAddress } from "../components/format";
import { PoolPasswordRow } from "../components/PoolPasswordRow";
import { SetupParamRow } from "../components/SetupParamRow";
import { useMiningPoolsQuery } from "../pool/miningQueries";
import type { MiningRoutes } from "./routes";
import { useProfile } from "./useProfile";

/** The settings that users must enter in their miners. */
export function SetupGuidance() {
  const { t } = useTranslation("mining");
  const { profileId } = useRoute<RouteProp<MiningRoutes, "miningSetupGuidance">>().params;
  const { profile } = useProfile(profileId);
  // Only the first pool is used. This is undefined while the list is loading and also if it's
  // empty.
  const pool = useMiningPoolsQuery().data?.[0];
  const paddingBottom = useBottomCtaPadding();
  // Must stay below the hooks, which have to run at each render.
  if (!profile) return null;
  const { walletAddress, username, password } = profile;
  // The address row displays the short form but also gets the whole address. The port is converted
  // because the row's value is text. The bottom padding from the hook takes precedence over the
  // page's general padding.
  return (
    <ScrollView contentContainerStyle={[styles.page, { paddingBottom }]}>
      <Text variant="body">{t("setup.header")}</Text>
      <SectionHeader icon="wallet">{t("setup.payoutReference")}</SectionHeader>
      <SetupParamRow
        label={t("setup.shortAddress")}
        value={truncateAddress(walletAddress)}
        whole={walletAddress}
      />
      <SectionHeader icon="plug">{t("setup.connectionParameters")}</SectionHeader>
      {pool && (
        <>
          <SetupParamRow highlight label={t("setup.stratumHost")} value={pool.host} />
          <SetupParamRow label={t("setup.stratumPort")} value={String(pool.port)} />
        </>
      )}
      <SetupParamRow label={t("setup.username")} value={username} />
      <PoolPasswordRow label={t("setup.password")} value={password} />
    </ScrollView>
  );
}

function SectionHeader({ icon, children }: { icon: LineIconName; children: string }) {
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.head}>
      <LineIcon name={icon} size={18} color={colorScheme.primary} />
      <Text variant="h3" role="heading" style={{ color: colorScheme.lightestGray }}>
        {children}
      </Text>
    </View>
  );
}

/**
 * A heading's margin of 10 adds to the page's gap of 10, so there are 20 above each heading but
 * only 10 between rows, which sets the groups apart.
 */
const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, gap: 10, padding: SCREEN_PADDING },
  head: { flexDirection: "row", alignItems: "center", gap: 8, marginTop: 10 },
});
