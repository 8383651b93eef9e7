import { parseResponse } from "@/base/validation/parseResponse";
import { listOf, nullableListOf, record, type Schema } from "@/base/validation/schemas";
import type { HttpResponse } from "@/base/http/httpError";
import { miningInstance } from "./miningClient";
import {
  blockRangeContributionSchema,
  blockRangeRewardSchema,
  minerWorkerSchema,
  miningAuthSessionSchema,
  miningPayoutSchema,
  miningPoolSchema,
  miningProfileSchema,
  pageSchema,
  payoutOverviewSchema,
} from "./poolSchemas";

type Window = { limit: number; offset: number };
type Credentials = { email: string; password: string };
export type Registration = Credentials & { confirmPassword: string; verificationCode: string };
export type ProfileForm = { name: string; description: string; walletAddress: string };

/** Every response is wrapped in `data`. */
const parseDataAs =
  <T>(schema: Schema<T>) =>
  ({ data }: HttpResponse): T =>
    parseResponse(record({ data: schema }), data).data as T;

const PROFILES_PATH = "/api/mining-account/";
const profilePath = (id: string, what = "") => `${PROFILES_PATH}${encodeURIComponent(id)}${what}`;

export const listMiningPools = () =>
  miningInstance.get("/mining-pools").then(parseDataAs(listOf(miningPoolSchema)));

export const requestRegisterCode = (email: string): Promise<unknown> =>
  miningInstance.post("/api/user/registration-code", { email });

export const registerUser = (body: Registration) =>
  miningInstance.post("/api/user/register", body).then(parseDataAs(miningAuthSessionSchema));

export const loginUser = (body: Credentials) =>
  miningInstance.post("/api/user/login", body).then(parseDataAs(miningAuthSessionSchema));

export const createProfile = (body: ProfileForm) =>
  miningInstance.post(PROFILES_PATH, body).then(parseDataAs(miningProfileSchema));

export const listProfiles = () =>
  miningInstance.get(PROFILES_PATH).then(parseDataAs(nullableListOf(miningProfileSchema)));

export const updateProfile = (profileId: string, body: ProfileForm): Promise<unknown> =>
  miningInstance.put(profilePath(profileId), body);

export const getMinerDetail = (username: string) =>
  miningInstance
    .get(`/api/stat-miner/get-miner-detail/${encodeURIComponent(username)}`)
    .then(parseDataAs(listOf(minerWorkerSchema)));

export const getPayoutOverview = (profileId: string) =>
  miningInstance
    .get(profilePath(profileId, "/payout-overview"))
    .then(parseDataAs(payoutOverviewSchema));

export const getMiningBlockRange = (profileId: string) =>
  miningInstance
    .get(profilePath(profileId, "/mining-block-range"))
    .then(parseDataAs(listOf(blockRangeContributionSchema)));

export const getRewardByBlockRange = (params: Window & { username: string }) =>
  miningInstance
    .get(`${PROFILES_PATH}reward-by-block-range`, { params })
    .then(parseDataAs(pageSchema(blockRangeRewardSchema)));

export const getPayoutHistory = (profileId: string, params: Window) =>
  miningInstance
    .get(profilePath(profileId, "/payout-history"), { params })
    .then(parseDataAs(pageSchema(miningPayoutSchema)));
