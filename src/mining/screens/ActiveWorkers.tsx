import { useRoute, type RouteProp } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";
import { Blank } from "../look/Blank";
import { LOW_HASHRATE_GHS_THRESHOLD } from "../look/hashrate";
import { PoolAnswer } from "../look/PoolAnswer";
import { RefreshedList } from "../look/RefreshedList";
import { WorkerRow } from "../look/WorkerRow";
import { useMinerDetailQuery } from "../pool/miningQueries";
import type { MinerWorker } from "../pool/records";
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
      <PoolAnswer
        needs={params.username ? [workers] : []}
        isEmpty={!workers.data?.length}
        empty={<Blank text={t("workers.empty")} />}
      >
        <RefreshedList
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
      </PoolAnswer>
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
