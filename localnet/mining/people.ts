// Who a caller of the mining pool is: accounts by e-mail and password, access tokens that last ten minutes and are sent
// as they are, and refresh tokens that work once.
import { randomBytes, randomInt, randomUUID } from "node:crypto";
import { z, ZodError } from "zod";
import { type Call, type Desk, Reply } from "../service";
import { type Book, hashPassword } from "./book";

const MINUTE = 60_000;
/**
 * Every character must come from the final class, so "abc123!x" passes with eight, while
 * "abc123*x" fails because * isn't listed.
 */
const PASSWORD = /^(?=.*[A-Za-z])(?=.*\d)(?=.*[@$!%_#?&])[A-Za-z\d@$!%_#?&]{8,}$/;
const email = z
  .string()
  .trim()
  .toLowerCase()
  .regex(/^\S+@\S+\.\S+$/);
const emailForm = z.object({ email });
const loginForm = z.object({ email, password: z.string() });
const registerForm = loginForm.extend({
  confirmPassword: z.string(),
  verificationCode: z.string(),
});
const refreshForm = z.object({ refreshToken: z.string() });

const API = "/net/mining-pool";

/**
 * Throws instead of returning, so nothing after a refusal runs and `open` skips its `save`.
 */
export const refuse = (status: number, message: string): never => {
  throw new Reply(status, { error: { message } });
};

/**
 * Only changes the book in memory. The pair is stored when the POST route that asked for it
 * reaches `save` in `open`.
 */
function newPair(book: Book, name: string) {
  const [accessToken, refreshToken] = [0, 0].map(() => randomBytes(24).toString("hex")) as [
    string,
    string,
  ];
  book.accessTokens[accessToken] = { email: name, until: Date.now() + 10 * MINUTE };
  // 60 * 24 * 60 minutes are 86,400 minutes, which is 60 days.
  book.refreshTokens[refreshToken] = { email: name, until: Date.now() + 60 * 24 * 60 * MINUTE };
  return { accessToken, refreshToken };
}

/**
 * Besides adding the account routes, this returns `open` and `own` for further pool routes. `own`
 * is built on `open`, so its answers are wrapped and saved in the same way.
 */
export function createMiningAuth({ route, mailbox }: Desk, book: () => Book, save: () => void) {
  /** All that the pool answers lies in `data`. */
  const open = (pattern: string, answer: (call: Call) => unknown) => {
    const [verb, path] = pattern.split(" ");
    route(`${verb} ${API}${path}`, async (call) => {
      try {
        const data = (await answer(call)) ?? {};
        // Runs only once the answer has succeeded. GET handlers must not change the book, since
        // nothing would save it.
        if (verb !== "GET") save();
        return { data };
      } catch (error) {
        if (error instanceof ZodError) return refuse(400, "Invalid input.");
        throw error;
      }
    });
  };
  // The user must already be in the book, which is why registration stores it before calling this.
  const sessionOf = (name: string) => {
    const { id } = book().users[name]!;
    return { ...newPair(book(), name), user: { id, email: name } };
  };

  open("POST /api/user/registration-code", ({ body }) => {
    const { email: to } = emailForm.parse(body);
    if (book().users[to]) refuse(409, "This e-mail is already registered.");
    // The upper bound is excluded, so 999999 is the highest code, and padding turns 42 into
    // "000042".
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    book().codes[to] = { code, until: Date.now() + 10 * MINUTE };
    mailbox.send({ to, subject: "Your mining pool code", text: `Your code is ${code}.` });
  });

  open("POST /api/user/register", ({ body }) => {
    const { email: name, password, confirmPassword, verificationCode } = registerForm.parse(body);
    const { users, codes } = book();
    if (users[name]) refuse(409, "This e-mail is already registered.");
    const sent = codes[name];
    // If no code was sent, the first comparison is already true, so `sent.until` isn't read on
    // undefined.
    if (sent?.code !== verificationCode || sent.until < Date.now()) {
      refuse(400, "The verification code is wrong or has expired.");
    }
    if (!PASSWORD.test(password) || password !== confirmPassword) {
      refuse(400, "This password can't be used.");
    }
    // The code is used up only after all checks, so a rejected password leaves it valid for
    // another try.
    delete codes[name];
    users[name] = { id: randomUUID(), email: name, lock: hashPassword(name, password) };
    return sessionOf(name);
  });

  open("POST /api/user/login", ({ body }) => {
    const { email: name, password } = loginForm.parse(body);
    // An unknown e-mail gives undefined, which equals no hash, so it gets the same answer as a
    // wrong password.
    if (book().users[name]?.lock !== hashPassword(name, password))
      refuse(401, "Wrong email or password.");
    return sessionOf(name);
  });

  open("POST /api/user/auth-token-refresh-with-user", ({ body }) => {
    const { refreshToken } = refreshForm.parse(body);
    const ticket = book().refreshTokens[refreshToken];
    if (!ticket || ticket.until < Date.now()) return refuse(401, "The session has ended.");
    delete book().refreshTokens[refreshToken];
    return sessionOf(ticket.email);
  });

  return {
    open,
    /** A call that only a signed-in user may make. */
    own: (pattern: string, answer: (name: string, call: Call) => unknown) =>
      open(pattern, (call) => {
        const ticket = book().accessTokens[call.headers.authorization ?? ""];
        if (!ticket || ticket.until < Date.now()) return refuse(401, "Not signed in.");
        return answer(ticket.email, call);
      }),
  };
}
