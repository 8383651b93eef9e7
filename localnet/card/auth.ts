// Sign-in with a code sent by email, short-lived access tokens, and refresh tokens that work once.
import { randomBytes, randomInt } from "node:crypto";
import { z } from "zod";
import type { Network } from "../mainOrTest";
import { type Call, type ServiceContext, Reply } from "../service";
import { type CardState, type CardStates, networks, newUser, type User } from "./state";

/**
 * Times are in milliseconds, like Date.now(), so 10 * MINUTE is 600,000.
 */
const MINUTE = 60_000;
const emailSchema = z
  .string()
  .trim()
  .regex(/^\S+@\S+\.\S+$/, "This is no e-mail address.");
const requestSchema = z.object({ email: emailSchema, app_source: z.string() });
const verifySchema = requestSchema.extend({ code: z.string() });
const refreshSchema = z.object({ refresh_token: z.string() });

/**
 * Throwing ends the request with this reply. TypeScript narrows a value after the check only where
 * callers write "return reject(...)", since this constant has no type annotation of its own.
 */
export const reject = (status: number, error: string): never => {
  throw new Reply(status, { error });
};

export const API = "/net/:network/card/api/v1";

/**
 * The lookup returns the known name rather than the raw parameter, so an unknown network ends in
 * 404 before any state is read.
 */
export const networkOf = ({ params }: Call): Network =>
  networks.find((name) => name === params.network) ?? reject(404, "There is no such service.");

export const newToken = (): string => randomBytes(24).toString("hex");

/**
 * Changes the state without saving it, so the caller has to save afterwards. Tickets are keyed by
 * token and hold the lower-case address that also keys state.users.
 */
function newTokens(state: CardState, email: string) {
  const [access, refresh] = [newToken(), newToken()];
  state.accessTokens[access] = { email, until: Date.now() + 10 * MINUTE };
  state.refreshTokens[refresh] = { email, until: Date.now() + 60 * 24 * 60 * MINUTE };
  return { access_token: access, refresh_token: refresh };
}

type Session = { user: User; state: CardState; network: Network };
export type CardAuth = ReturnType<typeof createCardAuth>;

export function createCardAuth({ route, mailbox }: ServiceContext, states: CardStates) {
  const authenticate = (call: Call): Session => {
    const network = networkOf(call);
    const state = states.of(network);
    const [, token = ""] = /^Bearer (.+)$/.exec(call.headers.authorization ?? "") ?? [];
    const ticket = state.accessTokens[token];
    // A valid ticket isn't enough: its user must still be in the state, otherwise the call gets
    // 401 too.
    const user = ticket && ticket.until > Date.now() ? state.users[ticket.email] : undefined;
    return user ? { user, state, network } : reject(401, "Not signed in.");
  };

  route(`POST ${API}/auth/email-otp/request`, (call) => {
    const { email } = requestSchema.parse(call.body);
    const network = networkOf(call);
    const { codes } = states.of(network);
    const name = email.toLowerCase();
    const now = Date.now();
    // Without an earlier code sentAt counts as 0, which lets the request pass. After a code, a
    // request 59 seconds later gets 429 and one 60 seconds later passes.
    if (now - (codes[name]?.sentAt ?? 0) < MINUTE) reject(429, "A code was sent just now.");
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    codes[name] = { code, until: now + 10 * MINUTE, sentAt: now };
    states.save(network);
    mailbox.send({ to: email, subject: "Your Tovi Card code", text: `Your code is ${code}.` });
    return {};
  });

  route(`POST ${API}/auth/email-otp/verify`, (call) => {
    const { email, code } = verifySchema.parse(call.body);
    const network = networkOf(call);
    const state = states.of(network);
    const name = email.toLowerCase();
    const sent = state.codes[name];
    if (sent?.code !== code || sent.until < Date.now()) reject(401, "The code is not valid.");
    // Ends the code after one use but keeps the entry, because its sentAt still limits how soon
    // the next code can be requested.
    sent!.until = 0;
    state.users[name] ??= newUser(name);
    const pair = newTokens(state, name);
    states.save(network);
    return pair;
  });

  route(`POST ${API}/auth/refresh`, (call) => {
    const { refresh_token: token } = refreshSchema.parse(call.body);
    const network = networkOf(call);
    const state = states.of(network);
    const ticket = state.refreshTokens[token];
    if (!ticket || ticket.until < Date.now()) return reject(401, "The session has ended.");
    // The old token goes before the new pair is made, with no await in between, so a second call
    // with it finds nothing and gets 401.
    delete state.refreshTokens[token];
    const pair = newTokens(state, ticket.email);
    states.save(network);
    return pair;
  });

  return {
    /** Adds a route that only signed-in users can call. */
    userRoute(pattern: string, answer: (session: Session, call: Call) => unknown) {
      const [verb, path] = pattern.split(" ");
      route(`${verb} ${API}${path}`, async (call) => {
        const session = authenticate(call);
        const result = await answer(session, call);
        // Saving comes after the answer has resolved, and a throwing answer skips it. GET routes
        // aren't saved here, so one that changes state must call states.save itself.
        if (verb !== "GET") states.save(session.network);
        return result === undefined ? {} : result;
      });
    },
  };
}
