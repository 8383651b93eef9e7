// What screens read of the mining pool. All keys begin alike, so that nothing of one user is left for the next.
import {
  infiniteQueryOptions,
  useInfiniteQuery,
  useMutation,
  useQuery,
  type QueryKey,
} from "@tanstack/react-query";
import { queryClient } from "@/base/query/queryClient";
import {
  createProfile,
  getMinerDetail,
  getMiningBlockRange,
  getPayoutHistory,
  getPayoutOverview,
  getRewardByBlockRange,
  listMiningPools,
  listProfiles,
  loginUser,
  type ProfileForm,
  registerUser,
  requestRegisterCode,
  updateProfile,
} from "./poolCalls";
import type { MiningPage } from "./poolSchemas";
import {
  type MiningAuthSession,
  selectIsMiningLoggedIn,
  useMiningAuthStore,
} from "./useMiningAuthStore";

const ROOT_KEY = "mining";
export const miningQueryKeys = {
  all: [ROOT_KEY],
  pools: () => [ROOT_KEY, "pools"],
  profiles: () => [ROOT_KEY, "profiles"],
  minerDetail: (username = "") => [ROOT_KEY, "minerDetail", username],
  payoutOverview: (profileId = "") => [ROOT_KEY, "payoutOverview", profileId],
  blockRange: (profileId = "") => [ROOT_KEY, "blockRange", profileId],
  rewardByBlockRange: (username = "") => [ROOT_KEY, "rewardByBlockRange", username],
  payoutHistory: (profileId = "") => [ROOT_KEY, "payoutHistory", profileId],
} satisfies Record<string, QueryKey | ((of?: string) => QueryKey)>;

/** Offline a read fails at once, where the cache's own way is to wait without a word. */
const FAIL_WHEN_OFFLINE = { networkMode: "always" } as const;
const POLL_MS = 30_000;
const PAGE_SIZE = 20;

function requireValue(value: string | undefined, name: string): string {
  if (!value) throw new Error(`${name} required`);
  return value;
}

export const useMiningPoolsQuery = () =>
  useQuery({
    queryKey: miningQueryKeys.pools(),
    queryFn: listMiningPools,
    staleTime: 3_600_000,
    ...FAIL_WHEN_OFFLINE,
  });

export const useProfilesQuery = () =>
  useQuery({
    queryKey: miningQueryKeys.profiles(),
    queryFn: listProfiles,
    enabled: useMiningAuthStore(selectIsMiningLoggedIn),
    staleTime: POLL_MS,
    ...FAIL_WHEN_OFFLINE,
  });

export const useMinerDetailQuery = (username?: string) =>
  useQuery({
    queryKey: miningQueryKeys.minerDetail(username),
    queryFn: () => getMinerDetail(requireValue(username, "username")),
    enabled: !!username,
    refetchInterval: POLL_MS,
    ...FAIL_WHEN_OFFLINE,
  });

export const usePayoutOverviewQuery = (
  profileId?: string,
  { refetchInterval = POLL_MS }: { refetchInterval?: number } = {},
) =>
  useQuery({
    queryKey: miningQueryKeys.payoutOverview(profileId),
    queryFn: () => getPayoutOverview(requireValue(profileId, "profileId")),
    enabled: !!profileId,
    refetchInterval,
    ...FAIL_WHEN_OFFLINE,
  });

export const useBlockRangeQuery = (profileId?: string) =>
  useQuery({
    queryKey: miningQueryKeys.blockRange(profileId),
    queryFn: () => getMiningBlockRange(requireValue(profileId, "profileId")),
    enabled: !!profileId,
    refetchInterval: POLL_MS,
    ...FAIL_WHEN_OFFLINE,
  });

/** Pages by the number of rows before them. */
const pagedQuery = <Row>(
  queryKey: QueryKey,
  enabled: boolean,
  read: (window: { limit: number; offset: number }) => Promise<MiningPage<Row>>,
) =>
  infiniteQueryOptions({
    queryKey,
    enabled,
    queryFn: ({ pageParam }) => read({ limit: PAGE_SIZE, offset: pageParam }),
    initialPageParam: 0,
    getNextPageParam: (last, pages) => nextOffset(last, pages),
    ...FAIL_WHEN_OFFLINE,
  });

function nextOffset<Row>(last: MiningPage<Row>, pages: readonly MiningPage<Row>[]) {
  const loaded = pages.reduce((sum, { data }) => sum + data.length, 0);
  return last.data.length > 0 && loaded < last.total ? loaded : undefined;
}

export const useRewardByBlockRangeQuery = (username?: string) =>
  useInfiniteQuery(
    pagedQuery(miningQueryKeys.rewardByBlockRange(username), !!username, (window) =>
      getRewardByBlockRange({ username: requireValue(username, "username"), ...window }),
    ),
  );

export const usePayoutHistoryQuery = (profileId?: string) =>
  useInfiniteQuery(
    pagedQuery(miningQueryKeys.payoutHistory(profileId), !!profileId, (window) =>
      getPayoutHistory(requireValue(profileId, "profileId"), window),
    ),
  );

/** What is on its way would otherwise arrive at the next user's. */
async function clearPoolCache(): Promise<void> {
  await queryClient.cancelQueries({ queryKey: miningQueryKeys.all });
  queryClient.removeQueries({ queryKey: miningQueryKeys.all });
}

/** Signs somebody in. He finds nothing of whoever was here before him, also when that session has just ended. */
export async function startPoolSession(session: MiningAuthSession): Promise<void> {
  await clearPoolCache();
  useMiningAuthStore.getState().setAuth(session);
}

export const useRequestRegisterCodeMutation = () =>
  useMutation({ mutationFn: requestRegisterCode });

export const useRegisterMutation = () =>
  useMutation({ mutationFn: registerUser, onSuccess: startPoolSession, gcTime: 0 });

export const useLoginMutation = () =>
  useMutation({ mutationFn: loginUser, onSuccess: startPoolSession, gcTime: 0 });

const refetchProfiles = () =>
  queryClient.invalidateQueries({ queryKey: miningQueryKeys.profiles() });

export const useCreateProfileMutation = () =>
  useMutation({
    mutationFn: createProfile,
    // Without an answer nobody knows whether the pool has made it.
    onSettled: refetchProfiles,
  });

export const useUpdateProfileMutation = () =>
  useMutation({
    mutationFn: ({ profileId, body }: { profileId: string; body: ProfileForm }) =>
      updateProfile(profileId, body),
    onSuccess: refetchProfiles,
  });

export const useMiningLogout = () => () => {
  useMiningAuthStore.getState().logout();
  return clearPoolCache();
};
