import { readAnswer } from "@/base/answers/readAnswer";
import { listOf, record, type Schema } from "@/base/answers/readers";
import type { HttpAnswer } from "@/base/http/httpFailure";
import { miningInstance } from "./miningClient";
import {
  blockRangeContribution,
  blockRangeReward,
  minerWorker,
  miningAuthSession,
  miningPayout,
  miningPool,
  miningProfile,
  pageOf,
  payoutOverview,
} from "./records";

type Window = { limit: number; offset: number };
type Credentials = { email: string; password: string };
export type Registration = Credentials & { confirmPassword: string; verificationCode: string };
export type ProfileForm = { name: string; description: string; walletAddress: string };

/** Every answer lies in `data`. */
const dataOf =
  <T>(reader: Schema<T>) =>
  ({ data }: HttpAnswer): T =>
    readAnswer(record({ data: reader }), data).data as T;

const PROFILES = "/api/mining-account/";
const ofProfile = (id: string, what = "") => `${PROFILES}${encodeURIComponent(id)}${what}`;

export const listMiningPools = () =>
  miningInstance.get("/mining-pools").then(dataOf(listOf(miningPool)));

export const requestRegisterCode = (email: string): Promise<unknown> =>
  miningInstance.post("/api/user/registration-code", { email });

export const registerUser = (body: Registration) =>
  miningInstance.post("/api/user/register", body).then(dataOf(miningAuthSession));

export const loginUser = (body: Credentials) =>
  miningInstance.post("/api/user/login", body).then(dataOf(miningAuthSession));

export const createProfile = (body: ProfileForm) =>
  miningInstance.post(PROFILES, body).then(dataOf(miningProfile));

export const listProfiles = () => miningInstance.get(PROFILES).then(dataOf(listOf(miningProfile)));

export const updateProfile = (profileId: string, body: ProfileForm): Promise<unknown> =>
  miningInstance.put(ofProfile(profileId), body);

export const getMinerDetail = (username: string) =>
  miningInstance
    .get(`/api/stat-miner/get-miner-detail/${encodeURIComponent(username)}`)
    .then(dataOf(listOf(minerWorker)));

export const getPayoutOverview = (profileId: string) =>
  miningInstance.get(ofProfile(profileId, "/payout-overview")).then(dataOf(payoutOverview));

export const getMiningBlockRange = (profileId: string) =>
  miningInstance
    .get(ofProfile(profileId, "/mining-block-range"))
    .then(dataOf(listOf(blockRangeContribution)));

export const getRewardByBlockRange = (params: Window & { username: string }) =>
  miningInstance
    .get(`${PROFILES}reward-by-block-range`, { params })
    .then(dataOf(pageOf(blockRangeReward)));

export const getPayoutHistory = (profileId: string, params: Window) =>
  miningInstance
    .get(ofProfile(profileId, "/payout-history"), { params })
    .then(dataOf(pageOf(miningPayout)));
