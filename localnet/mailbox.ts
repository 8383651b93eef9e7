// The mail that the services send to their users, instead of real email.
import type { State } from "./state";

type Mail = { to: string; subject: string; text: string; at: string };
export type Mailbox = ReturnType<typeof createMailbox>;

const MAX_LETTERS = 200;

export function createMailbox(keep: State["keep"]) {
  const letters = keep<Mail[]>("mail", () => []);
  return {
    send: (mail: Omit<Mail, "at">) =>
      letters.set(
        [...letters.value, { ...mail, at: new Date().toISOString() }].slice(-MAX_LETTERS),
      ),
    /** Newest first. */
    read: (to?: string): Mail[] =>
      letters.value.filter((mail) => !to || mail.to.toLowerCase() === to.toLowerCase()).reverse(),
  };
}
