// A page with the mail that the services sent, including login codes.
import { z } from "zod";
import type { ServiceContext } from "../service";
import { escapeHtml, webPage } from "../webPage";

/**
 * Strict, so a misspelled key throws instead of being dropped silently.
 */
const readSchema = z.strictObject({ to: z.string().optional() });

export function mail({ route, mailbox }: ServiceContext) {
  // The six-digit highlighting runs after escapeHtml, because escaping afterwards would turn its
  // strong tag into visible text. Only runs of exactly six digits match: 123456 is marked, 1234567
  // isn't. An empty list joins to "", which selects the fallback paragraph.
  route("GET /net/mail", ({ query }) =>
    webPage({
      title: "Mailbox",
      reloadAfter: 3,
      body:
        mailbox
          .read(query.get("to") ?? undefined)
          .map(
            ({ to, subject, text, at }) =>
              `<article><small>${escapeHtml(at.slice(0, 19).replace("T", " "))} to ${escapeHtml(to)}</small>
<b>${escapeHtml(subject)}</b><span>${escapeHtml(text).replace(/\b\d{6}\b/g, '<strong class="code">$&</strong>')}</span></article>`,
          )
          .join("") || "<p>No mail yet. New mail appears here automatically.</p>",
    }),
  );
  return {
    /** Newest first. */
    read: (input: z.input<typeof readSchema> = {}) => mailbox.read(readSchema.parse(input).to),
  };
}
