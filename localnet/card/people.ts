// Who a caller is: sign-in by a code in a letter, short-lived access tokens, and refresh tokens that work once.
import { randomBytes, randomInt } from "node:crypto";
import { z } from "zod";
import type { Network } from "../mainOrTest";
import { type Call, type Desk, Reply } from "../service";
import { type Book, type CardBooks, networks, newUser, type User } from "./book";

/**
 * Signs users in by e-mail and guards the routes that need a user. A requested code is stored
 * under the lower-case address, verifying it creates the user if needed and hands out a token
 * pair, and refreshing trades one pair for the next. Routes made with `own` go through `enter`,
 * which turns the access token back into a user. Codes, tokens and users live in the book of one
 * network, so a token from one network means nothing in the other.
 */
const MINUTE = 60_000;
const emailForm = z
  .string()
  .trim()
  .regex(/^\S+@\S+\.\S+$/, "This is no e-mail address.");
const requestForm = z.object({ email: emailForm, app_source: z.string() });
const verifyForm = requestForm.extend({ code: z.string() });
const refreshForm = z.object({ refresh_token: z.string() });

/**
 * Throws, so nothing after a call runs. The compiler doesn't narrow types after a plain call of
 * it, hence `return refuse` and `sent!` below.
 */
export const refuse = (status: number, error: string): never => {
  throw new Reply(status, { error });
};

export const API = "/net/:network/card/api/v1";

export const networkOf = ({ params }: Call): Network =>
  networks.find((name) => name === params.network) ?? refuse(404, "There is no such service.");

export const newToken = (): string => randomBytes(24).toString("hex");

/**
 * Changes the book but doesn't save it; the caller must. The access token lasts 10 minutes, the
 * refresh token 60 days. `email` has to be the lower-case key of `book.users`.
 */
function newPair(book: Book, email: string) {
  const [access, refresh] = [newToken(), newToken()];
  book.accessTokens[access] = { email, until: Date.now() + 10 * MINUTE };
  book.refreshTokens[refresh] = { email, until: Date.now() + 60 * 24 * 60 * MINUTE };
  return { access_token: access, refresh_token: refresh };
}

type Visitor = { user: User; book: Book; network: Network };
export type People = ReturnType<typeof createCardAuth>;

export function createCardAuth({ route, mailbox }: Desk, books: CardBooks) {
  // A missing header, an unknown or expired token and a missing user all end in the same 401.
  const enter = (call: Call): Visitor => {
    const network = networkOf(call);
    const book = books.of(network);
    const [, token = ""] = /^Bearer (.+)$/.exec(call.headers.authorization ?? "") ?? [];
    const ticket = book.accessTokens[token];
    const user = ticket && ticket.until > Date.now() ? book.users[ticket.email] : undefined;
    return user ? { user, book, network } : refuse(401, "Not signed in.");
  };

  route(`POST ${API}/auth/email-otp/request`, (call) => {
    const { email } = requestForm.parse(call.body);
    const network = networkOf(call);
    const { codes } = books.of(network);
    const name = email.toLowerCase();
    const now = Date.now();
    // Without an earlier code `sentAt` counts as 0, so the first request passes.
    if (now - (codes[name]?.sentAt ?? 0) < MINUTE) refuse(429, "A code was sent just now.");
    // The upper bound is exclusive; 42 becomes "000042".
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    codes[name] = { code, until: now + 10 * MINUTE, sentAt: now };
    books.save(network);
    mailbox.send({ to: email, subject: "Your Tovi Card code", text: `Your code is ${code}.` });
    return {};
  });

  route(`POST ${API}/auth/email-otp/verify`, (call) => {
    const { email, code } = verifyForm.parse(call.body);
    const network = networkOf(call);
    const book = books.of(network);
    const name = email.toLowerCase();
    const sent = book.codes[name];
    if (sent?.code !== code || sent.until < Date.now()) refuse(401, "The code is not valid.");
    // Uses the code up but keeps its record, so `sentAt` still holds back the next request for the
    // rest of the minute.
    sent!.until = 0;
    book.users[name] ??= newUser(name);
    const pair = newPair(book, name);
    books.save(network);
    return pair;
  });

  route(`POST ${API}/auth/refresh`, (call) => {
    const { refresh_token: token } = refreshForm.parse(call.body);
    const network = networkOf(call);
    const book = books.of(network);
    const ticket = book.refreshTokens[token];
    if (!ticket || ticket.until < Date.now()) return refuse(401, "The session has ended.");
    // Removed before the new pair is made, so a second use of the same token gets 401.
    delete book.refreshTokens[token];
    const pair = newPair(book, ticket.email);
    books.save(network);
    return pair;
  });

  return {
    /** A call that only a signed-in user may make; it sees nothing but his own records. */
    own(pattern: string, answer: (visitor: Visitor, call: Call) => unknown) {
      const [verb, path] = pattern.split(" ");
      route(`${verb} ${API}${path}`, async (call) => {
        const visitor = enter(call);
        const result = await answer(visitor, call);
        // Runs after the answer is complete; if `answer` throws, this save is skipped.
        if (verb !== "GET") books.save(visitor.network);
        return result === undefined ? {} : result;
      });
    },
  };
}
