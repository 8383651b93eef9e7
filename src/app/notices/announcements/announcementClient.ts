/*
 * Fetches the announcements from the swap relay and wraps the request in a query. A network
 * without a relay gives an empty list, while a failed request is logged and thrown again, so that
 * the query can retry and then report an error. The popup hook reads the cache with the same key
 * builder that the query uses, so both must keep sharing it.
 */
import { useQuery } from "@tanstack/react-query";
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { NetworkMode } from "@/base/config/networkModes";
import { messageOf } from "@/base/errors/messageOf";
import { HttpError } from "@/base/http/httpError";
import { getSwapRelayUrl } from "@/otherassets/endpoints/urls";
import { createSwapRelayClient } from "@/otherassets/endpoints/serviceClients";
import { parseAnnouncement, type Announcement } from "./announcement";

type Params = { platform: "android"; version: string; lang: string };

export type AnnouncementResponse = { announcements: Announcement[] };

export const hasAnnouncementRelay = (networkMode: NetworkMode): boolean =>
  Boolean(getSwapRelayUrl(networkMode));

export async function getAnnouncements(
  networkMode: NetworkMode,
  params: Params,
): Promise<AnnouncementResponse> {
  // Needed in addition to `enabled` below, because `refetch` runs a query even while it's
  // disabled.
  if (!hasAnnouncementRelay(networkMode)) return { announcements: [] };
  try {
    const { data } = await createSwapRelayClient(networkMode).get("/swap/announcements", {
      params,
    });
    // Anything but an array counts as no announcements. Entries without a valid ID are dropped,
    // and the rest keep the relay's order, in which they're shown.
    const { announcements } = fieldsOf(data);
    return {
      announcements: Array.isArray(announcements)
        ? announcements.map(parseAnnouncement).filter((entry) => entry !== undefined)
        : [],
    };
  } catch (error) {
    const status = error instanceof HttpError ? error.status : undefined;
    console.warn("[announcement:api] GET /swap/announcements ERROR", {
      networkMode,
      status,
      message: messageOf(error),
    });
    throw error;
  }
}

/**
 * Holds everything the request depends on, so that an answer for one language or network is never
 * taken for another's.
 */
export const announcementsQueryKey = (
  networkMode: NetworkMode,
  { lang, version, platform }: Params,
) => ["announcements", networkMode, lang, version, platform] as const;

export const useAnnouncements = (
  networkMode: NetworkMode,
  params: Params,
  { enabled = true }: { enabled?: boolean } = {},
) =>
  useQuery({
    queryKey: announcementsQueryKey(networkMode, params),
    queryFn: () => getAnnouncements(networkMode, params),
    retry: 1,
    enabled: enabled && hasAnnouncementRelay(networkMode),
  });
