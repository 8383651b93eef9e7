import { useRoute, type RouteProp } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";
import { EmptyState } from "../components/EmptyState";
import { LOW_HASHRATE_GHS_THRESHOLD } from "../components/hashrate";
import { PoolQueryBoundary } from "../components/PoolQueryBoundary";
import { RefreshableList } from "../components/RefreshableList";
import { WorkerRow } from "../components/WorkerRow";
import { useMinerDetailQuery } from "../pool/miningQueries";
import type { MinerWorker } from "../pool/poolSchemas";
import type { MiningRoutes } from "./routes";
import { useProfile } from "./useProfile";

export function ActiveWorkers() {
  const { t } = useTranslation("mining");
  const { colorScheme } = useColorMode();
  const { params } = useRoute<RouteProp<MiningRoutes, "miningActiveWorkers">>();
  const workers = useMinerDetailQuery(params.username);
  const { profile } = useProfile(params.profileId);
  return (
    <View style={styles.screen}>
      <PoolQueryBoundary
        needs={params.username ? [workers] : []}
        isEmpty={!workers.data?.length}
        empty={<EmptyState text={t("workers.empty")} />}
      >
        <RefreshableList
          queries={[workers]}
          data={workers.data ?? []}
          keyExtractor={({ username }, index) => `${username}-${index}`}
          rowHeight={148}
          renderItem={renderWorker}
          ListHeaderComponent={
            profile ? (
              <View style={styles.head}>
                <Text variant="h2" role="heading" style={{ color: colorScheme.lightestGray }}>
                  {profile.name}
                </Text>
                <Text variant="mono">{`@${profile.username}`}</Text>
              </View>
            ) : null
          }
        />
      </PoolQueryBoundary>
    </View>
  );
}

const renderWorker = ({ item }: { item: MinerWorker }) => (
  <WorkerRow
    name={item.name}
    ip={item.ip}
    onlineMs={item.rawOnline}
    hashrate={item.hashrate}
    lowHashrateGhsThreshold={LOW_HASHRATE_GHS_THRESHOLD}
  />
);

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: "center" },
  head: { gap: 2, marginBottom: 16 },
});
