/*
 * Serves one saved list of announcements, the same on every network, and gives tests a command to
 * replace it. The route reads the list at each call, so a change shows at once.
 */
import type { ServiceContext } from "../service";

type Announcement = {
  id: string | number;
  title?: string;
  message: string;
  image_url?: string;
  link_url?: string;
  button_text?: string;
  display_frequency: "once" | "every_open";
};

export function announcements({ route, keep }: ServiceContext) {
  const shown = keep<Announcement[]>("announcements", () => []);
  route("GET /net/:network/swap-relay/swap/announcements", () => ({ announcements: shown.value }));
  return {
    /** Replaces all announcements. An empty list removes them. */
    show: (list: Announcement[]) => shown.set(list),
  };
}
