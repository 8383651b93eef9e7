/*
 * Shows one mining profile's earnings as a single list: the payouts are its rows, and the other
 * sections form its header. ProfileDashboard looks the profile up, renders nothing without it, and
 * keeps the state of the profile switcher. Earnings then starts three queries for the profile's ID
 * and hands each result to the section that shows it, so the sections can load or fail apart from
 * each other. The ID and username also travel on as route parameters when a button opens another
 * screen.
 */
import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { BOTTOM_TAB_CLEARANCE } from "@/base/config/constants";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { queryClient } from "@/base/query/queryClient";
import { hasFailed } from "@/base/query/useApiState";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { Text } from "@/ui/text/Text";
import { firmwareQueryKeys } from "../firmware/firmwareQueries";
import { Card } from "../components/Card";
import { FirmwareUpdateCard } from "../components/FirmwareUpdateCard";
import { ContributionRow, PayoutHistoryRow } from "../components/HistoryRows";
import { LoadMore, loadNextPage } from "../components/LoadMore";
import { miningColors } from "../components/miningColors";
import { MiningHeader } from "../components/MiningHeader";
import { OverviewCard } from "../components/OverviewCard";
import { PoolQueryBoundary } from "../components/PoolQueryBoundary";
import { PoolIdentityCard } from "../components/PoolIdentityCard";
import { RefreshableList } from "../components/RefreshableList";
import { ProfileSwitcherSheet } from "../components/Sheets";
import {
  useBlockRangeQuery,
  usePayoutHistoryQuery,
  usePayoutOverviewQuery,
} from "../pool/miningQueries";
import { rowsOf, type MiningPayout, type MiningProfile } from "../pool/poolSchemas";
import { useMiningProfileStore } from "../profile/useMiningProfileStore";
import { useProfile } from "./useProfile";

/** A profile's earnings, with links to everything else about it. */
export function ProfileDashboard({ profileId }: { profileId: string }) {
  const navigation = useNavigation();
  const [isSwitching, setIsSwitching] = useState(false);
  // `query` is kept next to the profile because the switcher below needs the whole list, not just
  // this entry.
  const { query, profile } = useProfile(profileId);
  // This return must stay below the hooks, since React needs the same hooks in the same order at
  // each render. Earnings is a separate component, so its queries don't start until there is a
  // profile.
  if (!profile) return null;
  return (
    <>
      <MiningHeader
        tag={profile.name}
        onOpenSwitcher={() => setIsSwitching(true)}
        onOpenSettings={() => navigation.navigate("miningEditProfile", { profileId })}
      />
      <Earnings profileId={profileId} profile={profile} />
      <ProfileSwitcherSheet
        visible={isSwitching}
        onClose={() => setIsSwitching(false)}
        profiles={query.data ?? []}
        selectedId={profileId}
        onSelect={(id) => {
          // This changes only the store. The dashboard goes on showing the `profileId` it was
          // given until its parent passes another one. `getState()` is used because an event
          // handler needs no subscription to the store.
          useMiningProfileStore.getState().setSelectedProfileId(id);
          setIsSwitching(false);
        }}
        onCreate={() => {
          // The sheet is closed first, since this screen can stay mounted below the next one and
          // would otherwise still show the sheet when the user comes back.
          setIsSwitching(false);
          navigation.navigate("miningCreateProfile");
        }}
      />
    </>
  );
}

type Props = { profileId: string; profile: MiningProfile };

function Earnings({ profileId, profile }: Props) {
  const { t } = useTranslation("mining");
  const overview = usePayoutOverviewQuery(profileId);
  const ranges = useBlockRangeQuery(profileId);
  const history = usePayoutHistoryQuery(profileId);
  // The history arrives in pages, which become one array here. It's an array even before the first
  // page is there, so its length can be read below without a check.
  const payouts = rowsOf(history.data?.pages);
  // The sections are the list's header, so they scroll with the payouts. Firmware queries aren't
  // among `queries`, so a pull invalidates them by key. A payout without an ID is keyed by its
  // index. The history's boundary is shown only while there are no payouts, so rows that are
  // already loaded stay visible if a later page fails; from then on, the footer deals with the
  // query.
  return (
    <RefreshableList
      queries={[overview, ranges, history]}
      onPull={() => void queryClient.invalidateQueries({ queryKey: firmwareQueryKeys.all })}
      data={payouts}
      keyExtractor={({ id }, index) => id ?? String(index)}
      rowHeight={96}
      renderItem={renderPayout}
      onEndReached={() => loadNextPage(history)}
      contentContainerStyle={styles.content}
      ListHeaderComponent={
        <View style={styles.head}>
          <PoolIdentityCard />
          <QuickActions profileId={profileId} username={profile.username} />
          <Overview query={overview} />
          <Firmware username={profile.username} />
          <Contributions profileId={profileId} username={profile.username} query={ranges} />
          <SectionHeader title={t("dashboard.payoutHistory")} />
          {payouts.length === 0 && (
            <PoolQueryBoundary needs={[history]}>
              <Nothing>{t("dashboard.emptyPayouts")}</Nothing>
            </PoolQueryBoundary>
          )}
        </View>
      }
      ListFooterComponent={
        payouts.length > 0 ? <LoadMore query={history} caption={t("dashboard.loadMore")} /> : null
      }
    />
  );
}

/**
 * Defined outside the component, so the list gets the same function at each render and has no
 * reason to draw its rows again because of it.
 */
const renderPayout = ({ item }: { item: MiningPayout }) => (
  <PayoutHistoryRow
    blockHeight={item.blockHeight}
    amountBaseUnits={item.amount}
    createdAt={item.createdAt}
    transactionId={item.transactionId}
    status={item.status}
  />
);

/**
 * Data and failure are checked separately, because a refresh can fail while older data is still
 * there. Then the card stays, with the warning below it. A failure without data shows just the
 * warning, and the loading indicator appears only if there is neither data nor a failure.
 */
function Overview({ query }: { query: ReturnType<typeof usePayoutOverviewQuery> }) {
  const { t } = useTranslation("mining");
  const { data, dataUpdatedAt } = query;
  return (
    <>
      {data && <OverviewCard overview={data} fetchedAt={dataUpdatedAt} />}
      {hasFailed(query) ? (
        <BalanceNotice tone="warning" message={t("dashboard.unableToRefresh")} />
      ) : (
        !data && <LoadingIndicator size="large" />
      )}
    </>
  );
}

/**
 * Only an explicit `false` hides the card. If the configuration or the flag is missing, the
 * comparison is `undefined !== false`, so the card is shown.
 */
function Firmware({ username }: { username: string }) {
  const isVisible = useServerConfigStore(
    ({ serverConfig }) => serverConfig?.isMiningFirmwareSyncVisible !== false,
  );
  return isVisible && <FirmwareUpdateCard username={username} />;
}

type MinersProps = { profileId: string; username: string };

/**
 * The props double as route parameters: the workers' screen takes both the ID and the username,
 * while the setup screen takes just the ID and looks the profile up itself. A prop added here
 * would also end up in the workers' route.
 */
function QuickActions(params: MinersProps) {
  const { t } = useTranslation("mining");
  const navigation = useNavigation();
  const { profileId } = params;
  return (
    <View style={styles.actions}>
      <QuickAction
        icon="wrench"
        caption={t("dashboard.setupGuidance")}
        onPress={() => navigation.navigate("miningSetupGuidance", { profileId })}
      />
      <QuickAction
        icon="bolt"
        caption={t("dashboard.activeWorkers")}
        onPress={() => navigation.navigate("miningActiveWorkers", params)}
      />
    </View>
  );
}

type ActionProps = { icon: LineIconName; caption: string; onPress: () => void };

/**
 * Both actions have `flex: 1`, so they share the row's width equally. The row stretches them to
 * the same height and the card grows to fill it, so a caption that wraps doesn't leave the other
 * card shorter.
 */
function QuickAction({ icon, caption, onPress }: ActionProps) {
  const { colorScheme } = useColorMode();
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.action, pressed && styles.pressed]}
    >
      <Card style={styles.actionCard}>
        <LineIcon name={icon} size={20} color={colorScheme.primary} />
        <Text style={[styles.actionText, { color: colorScheme.lightestGray }]}>{caption}</Text>
      </Card>
    </Pressable>
  );
}

type ContributionsProps = MinersProps & { query: ReturnType<typeof useBlockRangeQuery> };

/**
 * `query` is taken out, so that `params` holds just what the history route expects. At most three
 * ranges are shown, in the order of the query: of ten, the first three, and of two, both. Before
 * the data arrives, its length is undefined rather than 0, so loading isn't mistaken for an empty
 * result.
 */
function Contributions({ query, ...params }: ContributionsProps) {
  const { t } = useTranslation("mining");
  const { colorMode } = useColorMode();
  const navigation = useNavigation();
  return (
    <View>
      <SectionHeader title={t("dashboard.currentContribution")}>
        <Button
          color="ghost"
          textStyle={[styles.link, { color: miningColors[colorMode].accent }]}
          onPress={() => navigation.navigate("miningContributionHistory", params)}
        >
          {t("dashboard.viewMore")}
        </Button>
      </SectionHeader>
      <PoolQueryBoundary
        needs={[query]}
        isEmpty={query.data?.length === 0}
        empty={<Nothing>{t("dashboard.emptyContribution")}</Nothing>}
      >
        {query.data?.slice(0, 3).map((range, index) => (
          <ContributionRow
            key={index}
            startHeight={range.startHeight}
            endHeight={range.endHeight}
            updatedAt={range.updatedAt}
            decimalKelv={range.estimatedReward}
            sharePercentage={range.sharePercentage}
          />
        ))}
      </PoolQueryBoundary>
    </View>
  );
}

/**
 * The minimum height keeps a heading without a button from shrinking to the height of its text.
 */
function SectionHeader({ title, children }: { title: string; children?: React.ReactNode }) {
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.sectionHead}>
      <Text variant="h3" role="heading" style={{ color: colorScheme.lightestGray }}>
        {title}
      </Text>
      {children}
    </View>
  );
}

const Nothing = ({ children }: { children: string }) => (
  <Card>
    <Text variant="body" style={styles.nothing}>
      {children}
    </Text>
  </Card>
);

/**
 * The content's bottom padding adds 32 to the clearance for the tab bar, so the last row can be
 * scrolled above it.
 */
const styles = StyleSheet.create({
  content: { paddingTop: 4, paddingBottom: BOTTOM_TAB_CLEARANCE + 32 },
  head: { gap: 14, paddingBottom: 8 },
  actions: { flexDirection: "row", gap: 10 },
  action: { flex: 1 },
  actionCard: { flexGrow: 1, alignItems: "center", gap: 8 },
  actionText: { fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18, textAlign: "center" },
  pressed: { opacity: 0.6 },
  sectionHead: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    minHeight: 44,
  },
  link: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  nothing: { textAlign: "center" },
});
