// Everybody's letters on one page, which also shows the codes that services send.
import { z } from "zod";
import type { Desk } from "../service";
import { escaped, webPage } from "../webPage";

const readOrder = z.strictObject({ to: z.string().optional() });

export function mail({ route, mailbox }: Desk) {
  route("GET /net/mail", ({ query }) =>
    webPage({
      title: "Mailbox",
      reloadAfter: 3,
      body:
        mailbox
          .read(query.get("to") ?? undefined)
          .map(
            ({ to, subject, text, at }) =>
              `<article><small>${escaped(at.slice(0, 19).replace("T", " "))} to ${escaped(to)}</small>
<b>${escaped(subject)}</b><span>${escaped(text).replace(/\b\d{6}\b/g, '<strong class="code">$&</strong>')}</span></article>`,
          )
          .join("") || "<p>No mail yet. It comes by itself.</p>",
    }),
  );
  return {
    /** Newest first. */
    read: (order: z.input<typeof readOrder> = {}) => mailbox.read(readOrder.parse(order).to),
  };
}
