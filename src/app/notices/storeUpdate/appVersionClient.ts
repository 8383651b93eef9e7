/*
 * Asks the relay for the app's versions and turns the response into an `AppVersionSetting` in
 * which no field is missing. Each field is checked by itself, so one invalid value doesn't spoil
 * the others. A failed request is logged and thrown again, which lets the query tell "no response"
 * from "a response without versions". The query's key holds the network mode and the channel, so
 * each pair has its own cache entry.
 */
import { useQuery } from "@tanstack/react-query";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { InvalidResponseError } from "@/base/validation/parseResponse";
import type { NetworkMode } from "@/base/config/networkModes";
import { messageOf } from "@/base/errors/messageOf";
import { HttpError } from "@/base/http/httpError";
import { getSwapRelayUrl } from "@/otherassets/endpoints/urls";
import { createSwapRelayClient } from "@/otherassets/endpoints/serviceClients";
import type { AppChannel } from "./appChannel";

type Params = { channel: AppChannel };

/** What the relay reports about the app's versions. Missing strings are empty. */
export type AppVersionSetting = {
  channel: string;
  latest_version: string;
  /** Lower versions have to be updated. */
  min_version: string;
  /**
   * Zero is valid: a snooze then ends at the moment it starts, and the next check can offer the
   * update again.
   */
  remind_after_hours: number;
  download_url: string;
};

/**
 * " 1.3.0 " becomes "1.3.0", and the number 7 becomes "".
 */
const text = (value: unknown): string => (typeof value === "string" ? value.trim() : "");

/**
 * Zero is kept. A string such as "5", a negative number or NaN gives one hour.
 */
const hours = (value: unknown): number =>
  typeof value === "number" && Number.isFinite(value) && value >= 0 ? value : 1;

export const hasAppVersionRelay = (networkMode: NetworkMode): boolean =>
  Boolean(getSwapRelayUrl(networkMode));

export async function getAppVersionSetting(
  networkMode: NetworkMode,
  { channel }: Params,
): Promise<AppVersionSetting> {
  try {
    const { data } = await createSwapRelayClient(networkMode).get("/swap/app-version", {
      params: { channel },
    });
    // A Wi-Fi sign-in page can respond instead of the relay. It must not cancel a forced update.
    if (typeof data === "string") throw new InvalidResponseError();
    // A `null` body gets this far too, and gives a setting made of defaults.
    const response = fieldsOf(data);
    return {
      channel: text(response.channel) || channel,
      latest_version: text(response.latest_version),
      min_version: text(response.min_version),
      remind_after_hours: hours(response.remind_after_hours),
      download_url: text(response.download_url),
    };
  } catch (error) {
    // Stays undefined if the failure wasn't an HTTP error, such as the invalid response thrown
    // above.
    const status = error instanceof HttpError ? error.status : undefined;
    console.warn("[appVersion:api] GET /swap/app-version ERROR", {
      networkMode,
      channel,
      status,
      message: messageOf(error),
    });
    // Returning defaults here would count as a new response and replace the previous one.
    throw error;
  }
}

/**
 * Exported because `useUpdatePrompt` reads the cache entry directly and has to use the same key.
 */
export const appVersionQueryKey = (networkMode: NetworkMode, { channel }: Params) =>
  ["appVersion", networkMode, channel] as const;

/**
 * With `enabled` set to false nothing is fetched automatically, but `refetch` still works. A
 * caller that uses it has to check for a relay first.
 */
export const useAppVersionSetting = (
  networkMode: NetworkMode,
  params: Params,
  { enabled = true }: { enabled?: boolean } = {},
) =>
  useQuery({
    queryKey: appVersionQueryKey(networkMode, params),
    queryFn: () => getAppVersionSetting(networkMode, params),
    enabled: enabled && hasAppVersionRelay(networkMode),
  });
