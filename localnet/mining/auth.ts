// Signing in to the mining pool with email and password. Access tokens last ten minutes and are sent without "Bearer".
// Refresh tokens work once.
import { randomBytes, randomInt, randomUUID } from "node:crypto";
import { z, ZodError } from "zod";
import { type Call, type ServiceContext, Reply } from "../service";
import { type MiningState, hashPassword } from "./state";

const MINUTE = 60_000;
/**
 * Needs a letter, a digit and a listed symbol, and allows no other characters: "abcd123!" passes,
 * while "abcd 123!" fails because of the space.
 */
const PASSWORD = /^(?=.*[A-Za-z])(?=.*\d)(?=.*[@$!%_#?&])[A-Za-z\d@$!%_#?&]{8,}$/;
const emailSchema = z
  .string()
  .trim()
  .toLowerCase()
  .regex(/^\S+@\S+\.\S+$/);
const codeRequestSchema = z.object({ email: emailSchema });
const loginSchema = z.object({ email: emailSchema, password: z.string() });
const registerSchema = loginSchema.extend({
  confirmPassword: z.string(),
  verificationCode: z.string(),
});
const refreshSchema = z.object({ refreshToken: z.string() });

const API = "/net/mining-pool";

/**
 * Throws, so nothing after a call runs. Where callers write `return reject(…)`, it lets the
 * compiler see that the value checked is present afterwards.
 */
export const reject = (status: number, message: string): never => {
  throw new Reply(status, { error: { message } });
};

function newTokens(state: MiningState, name: string) {
  const [accessToken, refreshToken] = [0, 0].map(() => randomBytes(24).toString("hex")) as [
    string,
    string,
  ];
  // The tokens themselves are the keys, so checking one is a plain lookup. Storing them on disk is
  // left to the route's `save`.
  state.accessTokens[accessToken] = { email: name, until: Date.now() + 10 * MINUTE };
  state.refreshTokens[refreshToken] = { email: name, until: Date.now() + 60 * 24 * 60 * MINUTE };
  return { accessToken, refreshToken };
}

export function createMiningAuth(
  { route, mailbox }: ServiceContext,
  state: () => MiningState,
  save: () => void,
) {
  /** Wraps successful responses in `data`, as the pool does. */
  const publicRoute = (pattern: string, answer: (call: Call) => unknown) => {
    const [verb, path] = pattern.split(" ");
    route(`${verb} ${API}${path}`, async (call) => {
      try {
        // An answer without a result becomes `{}`, so `data` is present in each successful
        // response.
        const data = (await answer(call)) ?? {};
        // Runs only if the answer didn't throw. A GET route must not change the state, since its
        // changes wouldn't be saved here.
        if (verb !== "GET") save();
        return { data };
      } catch (error) {
        if (error instanceof ZodError) return reject(400, "Invalid input.");
        throw error;
      }
    });
  };
  // The user must exist already, so registration adds it first.
  const sessionOf = (name: string) => {
    const { id } = state().users[name]!;
    return { ...newTokens(state(), name), user: { id, email: name } };
  };

  publicRoute("POST /api/user/registration-code", ({ body }) => {
    const { email: to } = codeRequestSchema.parse(body);
    if (state().users[to]) reject(409, "This e-mail is already registered.");
    // Keeps leading zeros: 42 becomes "000042".
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    // Overwrites an earlier code for the address, so only the newest one works.
    state().codes[to] = { code, until: Date.now() + 10 * MINUTE };
    mailbox.send({ to, subject: "Your mining pool code", text: `Your code is ${code}.` });
  });

  publicRoute("POST /api/user/register", ({ body }) => {
    const { email: name, password, confirmPassword, verificationCode } = registerSchema.parse(body);
    const { users, codes } = state();
    if (users[name]) reject(409, "This e-mail is already registered.");
    const sent = codes[name];
    // If no code was sent, the first comparison already differs and `sent.until` isn't read.
    if (sent?.code !== verificationCode || sent.until < Date.now()) {
      reject(400, "The verification code is wrong or has expired.");
    }
    if (!PASSWORD.test(password) || password !== confirmPassword) {
      reject(400, "This password can't be used.");
    }
    // The code is used up only after all checks, so a refused password can be corrected with the
    // same code.
    delete codes[name];
    users[name] = { id: randomUUID(), email: name, lock: hashPassword(name, password) };
    return sessionOf(name);
  });

  publicRoute("POST /api/user/login", ({ body }) => {
    const { email: name, password } = loginSchema.parse(body);
    // An unknown address has no lock to match, so it gets the same answer as a wrong password.
    if (state().users[name]?.lock !== hashPassword(name, password))
      reject(401, "Wrong email or password.");
    return sessionOf(name);
  });

  publicRoute("POST /api/user/auth-token-refresh-with-user", ({ body }) => {
    const { refreshToken } = refreshSchema.parse(body);
    const ticket = state().refreshTokens[refreshToken];
    if (!ticket || ticket.until < Date.now()) return reject(401, "The session has ended.");
    // Removes only the refresh token; access tokens issued earlier run on to their own end.
    delete state().refreshTokens[refreshToken];
    return sessionOf(ticket.email);
  });

  return {
    publicRoute,
    /** Adds a route that only signed-in users can call. */
    userRoute: (pattern: string, answer: (name: string, call: Call) => unknown) =>
      publicRoute(pattern, (call) => {
        // Goes through `publicRoute`, so these routes also get the `data` wrapper, the saving and
        // the 400 for invalid input.
        const ticket = state().accessTokens[call.headers.authorization ?? ""];
        if (!ticket || ticket.until < Date.now()) return reject(401, "Not signed in.");
        return answer(ticket.email, call);
      }),
  };
}
