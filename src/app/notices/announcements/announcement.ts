import { fieldsOf } from "@/base/validation/fieldsOf";

export type Announcement = {
  id: string | number;
  title?: string;
  message: string;
  image_url?: string;
  link_url?: string;
  button_text?: string;
  /** "every_open" shows again after each unlock until it's dismissed; anything else shows once. */
  display_frequency?: string;
};

/** An announcement that the user dismissed, with the frequency it had then. */
export type Dismissal = { id: Announcement["id"]; frequency?: string };

const text = (value: unknown) => (typeof value === "string" ? value : undefined);

/** Parses one announcement from the relay; undefined if it has no valid ID. */
export function parseAnnouncement(value: unknown): Announcement | undefined {
  const sent = fieldsOf(value);
  if (typeof sent.id !== "string" && typeof sent.id !== "number") return undefined;
  return {
    id: sent.id,
    title: text(sent.title),
    message: text(sent.message) ?? "",
    image_url: text(sent.image_url),
    link_url: text(sent.link_url),
    button_text: text(sent.button_text),
    display_frequency: text(sent.display_frequency),
  };
}

const isRecurring = (announcement: Announcement) => announcement.display_frequency === "every_open";

export const isAnnouncementDismissed = (
  { id, display_frequency }: Announcement,
  entries: readonly Dismissal[],
): boolean => entries.some((entry) => entry.id === id && entry.frequency === display_frequency);

/**
 * The announcements that are left to show, in the relay's order. `closed` holds the IDs closed since the last unlock.
 */
export const buildAnnouncementQueue = (
  announcements: readonly Announcement[],
  entries: readonly Dismissal[],
  closed: readonly Announcement["id"][],
): Announcement[] =>
  announcements.filter(
    (announcement) =>
      !isAnnouncementDismissed(announcement, entries) &&
      !(isRecurring(announcement) && closed.includes(announcement.id)),
  );

export const shouldDismissOnClose = (announcement: Announcement, dontShowAgain: boolean): boolean =>
  !isRecurring(announcement) || dontShowAgain;

/** The image's URL, with the announcement's ID added, so that no cache serves another announcement's image. */
export function announcementImageUri(imageUrl: string, id: Announcement["id"]): string {
  const hash = imageUrl.indexOf("#");
  const url = hash < 0 ? imageUrl : imageUrl.slice(0, hash);
  const fragment = hash < 0 ? "" : imageUrl.slice(hash);
  return `${url}${url.includes("?") ? "&" : "?"}announcement_id=${id}${fragment}`;
}
