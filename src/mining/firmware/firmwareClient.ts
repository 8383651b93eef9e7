import { readAnswer } from "@/base/answers/readAnswer";
import { filledText, flag, listOrNull, record, text, type ReadBy } from "@/base/answers/readers";
import { ENV_CONFIG } from "@/base/config/env";
import { dynamicHttpClient } from "@/base/http/httpClient";

const client = dynamicHttpClient(ENV_CONFIG.MINER_FIRMWARE_URL, {
  Accept: "application/json, text/plain, */*",
  "Cache-Control": "no-cache",
});
const LIMIT = { timeout: 15_000, withCredentials: false };
const USERS = "/api/firmware-users";
const asUser = {
  ...LIMIT,
  headers: { Authorization: `Bearer ${ENV_CONFIG.MINER_FIRMWARE_TOKEN}` },
};
/** The wallet runs no firmware: it asks as the oldest one. */
const OLDEST = "0.0.1";

const manifest = record({}, { version: filledText });
const firmwareFlag = record({ update_flag: flag }, { to_version: text });
const users = record({}, { items: listOrNull(firmwareFlag) });
type FirmwareFlag = ReadBy<typeof firmwareFlag>;
export type FirmwareChange = { update_flag: boolean; to_version: string };

/** Only what the card of the dashboard shows; `user_id` is the profile's pool user name. */
export const getFirmwareManifest = async (user_id: string) => {
  const params = { user_id, currentVersion: OLDEST, currentAxeOSVersion: OLDEST };
  const { data } = await client.get("/firmware/manifest.json", { ...LIMIT, params });
  return readAnswer(manifest, data);
};

export const getFirmwareUserFlag = async (user_id: string): Promise<FirmwareFlag | null> => {
  const { data } = await client.get(USERS, { ...asUser, params: { user_id } });
  return readAnswer(users, data).items?.[0] ?? null;
};

export const setFirmwareUserFlag = (body: FirmwareChange & { user_id: string }): Promise<unknown> =>
  client.post(USERS, body, asUser);
