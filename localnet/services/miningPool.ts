// A mining pool: users register with a code sent by email, create profiles, and are paid in KELV on the main chain.
import { randomBytes } from "node:crypto";
import { z } from "zod";
import { ownerAt } from "../mainChain/schemas";
import { KELV } from "../mainChain/tokens";
import {
  addPayout,
  type MiningState,
  closeRange,
  hashPassword,
  newProfile,
  createMiningState,
  PAYOUT_MS,
  type Profile,
  RANGE_MS,
  threeWorkers,
} from "../mining/state";
import { createMiningAuth, reject } from "../mining/auth";
import type { Call, ServiceContext } from "../service";

/**
 * How often the timer looks for due profiles. It isn't the length of a range: that's RANGE_MS, so
 * a range can close about a second after it's due.
 */
const STEP_MS = 1000;

const profileSchema = z.object({
  name: z.string().trim().min(1).max(32),
  description: z.string().max(200),
  walletAddress: z.string(),
});
/**
 * Users are stored under their email address, so differences in case must not create a second
 * user.
 */
const emailSchema = z.string().toLowerCase();
const userSchema = z.strictObject({
  email: emailSchema,
  password: z.string().default("miner_2026"),
  profiles: z.array(profileSchema.partial({ description: true })).default([]),
});
const usernameSchema = z.strictObject({ username: z.string() });
const workersSchema = usernameSchema.extend({
  workers: z.array(
    z.strictObject({
      name: z.string(),
      ip: z.string().default("192.168.1.30"),
      hashrate: z.string(),
      online: z.number().default(0),
    }),
  ),
});
const pastSchema = usernameSchema.extend({
  ranges: z.int().nonnegative().default(0),
  payouts: z.int().nonnegative().default(0),
});
const expireSchema = z.strictObject({ what: z.enum(["accessTokens", "refreshTokens"]) });
const holdSchema = z.strictObject({ hold: z.boolean() });

const iso = (time: number) => new Date(time).toISOString();

/**
 * Connects three parts that share one kept state: a timer that closes ranges and pays profiles,
 * the routes that the signed-in owner uses, and the commands for tests. Payouts go through the
 * main net's ledger, which the routes read again for heights and confirmations.
 */
export function miningPool(context: ServiceContext) {
  const saved = createMiningState(context);
  const state = (): MiningState => saved.value;
  // The commands and the timer edit the state in place, so each of them has to call this
  // afterwards to hand the edited object back to the store.
  const save = () => saved.set(saved.value);
  const ledger = context.mainChain("main");

  /** Pays out everything that's due, as a real payment on the main chain. */
  const pay = (profile: Profile) => {
    // With 5,000,000 mined and 3,750,000 redeemed, 1,250,000 is due. When nothing is due, neither
    // a transaction nor a payout record is made.
    const amount = profile.mined - profile.redeemed;
    if (amount <= 0) return;
    const { txid } = ledger.issue({
      kind: "transfer",
      nonce: randomBytes(16).toString("hex"),
      from: ledger.serviceAddress("mining-pool"),
      outputs: [
        { to: ownerAt(ledger, profile.walletAddress), asset: KELV, amount: String(amount) },
      ],
    });
    // Recorded only after the ledger has issued the transaction, because the record needs its
    // txid. If issuing throws, no payout appears in the history.
    addPayout(profile, { amount, txid, at: Date.now(), blockHeight: ledger.read().height });
  };
  const advance = () => {
    const { profiles, isHeld } = state();
    const now = Date.now();
    // While held, no profile counts as due, so the due times stay as they are and overdue profiles
    // are handled in the first step after the hold ends.
    const due = isHeld ? [] : profiles.filter(({ nextRangeAt }) => nextRangeAt <= now);
    for (const profile of due) {
      closeRange(profile);
      // Counted from now and not from the missed time, so a profile that's overdue by several
      // ranges closes one and doesn't catch up on the rest.
      profile.nextRangeAt = now + RANGE_MS;
      // Payouts are checked only when a range closes, so one that falls due in between waits for
      // the next range.
      if (profile.nextPayoutAt > now) continue;
      pay(profile);
      // Set after pay, so a payout that throws stays due and is tried again when the next range
      // closes.
      profile.nextPayoutAt = now + PAYOUT_MS;
    }
    // Most steps find nothing due, and this spares the store a write every second.
    if (due.length > 0) save();
  };
  const timer = setInterval(() => {
    // An error that escapes a timer callback would end the whole Node process, so it's logged and
    // the next step runs as usual.
    try {
      advance();
    } catch (error) {
      console.error("[local network]", error);
    }
  }, STEP_MS);
  // Without this, the interval would keep running, and paying, after the network has ended.
  context.atEnd(() => clearInterval(timer));

  const { publicRoute, userRoute } = createMiningAuth(context, state, save);
  publicRoute("GET /mining-pools", () => [
    { host: "stratum.torvik.localhost", port: 3333 },
    { host: "backup.torvik.localhost", port: 3334 },
  ]);

  // Checks a form for both creating and editing. When editing, id is the profile's own, which
  // keeps its unchanged name from counting as taken. Names have to be unique per owner only, so
  // two users can both have a "rig".
  const parseProfile = (owner: string, body: unknown, id?: string) => {
    const form = profileSchema.parse(body);
    try {
      // Called only because it throws for an address that the main net's ledger doesn't accept.
      // The result isn't needed here; pay looks the owner up again.
      ownerAt(ledger, form.walletAddress);
    } catch {
      reject(400, "Payouts go to addresses of the main net only.");
    }
    const isTaken = state().profiles.some(
      (other) => other.owner === owner && other.id !== id && other.name === form.name,
    );
    if (isTaken) reject(409, "This tag is in use.");
    return form;
  };
  /**
   * The error is the same for another user's profile as for one that doesn't exist, so that no one learns about other
   * users' profiles.
   */
  const requireProfile = (owner: string, isMatch: (profile: Profile) => boolean): Profile =>
    state().profiles.find((profile) => profile.owner === owner && isMatch(profile)) ??
    reject(404, "There is no such profile.");
  const byId = (owner: string, { params }: Call) =>
    requireProfile(owner, ({ id }) => id === params.id);
  const byName = (owner: string, name: string | null | undefined) =>
    requireProfile(owner, ({ username }) => username === name);
  const profileJson = ({ id, name, description, walletAddress, username, password }: Profile) => ({
    id,
    name,
    description,
    walletAddress,
    username,
    password,
  });
  // The total counts all rows, not just those on the page. With limit=10 and offset=20, rows 20 to
  // 29 are returned. A missing limit counts as 0, which gives an empty page with the right total.
  const pageOf = <Row>(rows: Row[], { query }: Call, row: (one: Row) => object) => {
    const [limit, offset] = ["limit", "offset"].map((name) => Number(query.get(name) ?? 0));
    return { data: rows.slice(offset, offset! + limit!).map(row), total: rows.length };
  };

  userRoute("GET /api/mining-account", (owner) =>
    state()
      .profiles.filter((profile) => profile.owner === owner)
      .map(profileJson),
  );
  userRoute("POST /api/mining-account", (owner, { body }) => {
    const profile = newProfile(owner, parseProfile(owner, body));
    state().profiles.push(profile);
    return profileJson(profile);
  });
  userRoute("PUT /api/mining-account/:id", (owner, call) => {
    const profile = byId(owner, call);
    // The form is parsed before anything is assigned, so a rejected one leaves the profile
    // untouched. Only the name, description, and wallet address change; the username and the
    // balances stay.
    Object.assign(profile, parseProfile(owner, call.body, profile.id));
  });
  userRoute("GET /api/stat-miner/get-miner-detail/:username", (owner, { params }) => {
    const { username, workers } = byName(owner, params.username);
    // Workers store when they came online, and the response has the time since then, in
    // milliseconds.
    return workers.map(({ since, ...worker }) => ({
      username,
      ...worker,
      rawOnline: Date.now() - since,
    }));
  });
  userRoute("GET /api/mining-account/:id/payout-overview", (owner, call) => {
    const { mined, redeemed, nextPayoutAt } = byId(owner, call);
    return {
      miningAccount: {
        minerBalance: { balance: String(mined) },
        minerRedeemedBalance: { redeemedBalance: String(redeemed) },
      },
      nextDistribution: {
        currentBlockHeight: ledger.read().height,
        nextDistributionTimeInSecond: Math.max(0, (nextPayoutAt - Date.now()) / 1000),
      },
    };
  });
  // Unlike the paged list below, this one has values ready for display: a reward of 12,500,000
  // becomes "1.250", and 25 of 200 shares become "12.50%".
  userRoute("GET /api/mining-account/:id/mining-block-range", (owner, call) =>
    byId(owner, call)
      .ranges.slice(0, 10)
      .map(({ startHeight, endHeight, at, reward, shares, allShares }) => ({
        startHeight,
        endHeight,
        updatedAt: Math.floor(at / 1000),
        estimatedReward: (reward / 10_000_000).toFixed(3),
        sharePercentage: `${((shares / allShares) * 100).toFixed(2)}%`,
      })),
  );
  userRoute("GET /api/mining-account/reward-by-block-range", (owner, call) =>
    pageOf(byName(owner, call.query.get("username")).ranges, call, (range) => ({
      id: range.id,
      startHeight: range.startHeight,
      endHeight: range.endHeight,
      createdAt: iso(range.at),
      payoutAmount: String(range.reward),
      shareCount: range.shares,
      totalCount: range.allShares,
    })),
  );
  // A stored status wins, because the payouts that the past command makes up have a txid that the
  // ledger doesn't know and would stay pending forever. Other payouts are pending until their
  // transaction has a height.
  userRoute("GET /api/mining-account/:id/payout-history", (owner, call) =>
    pageOf(byId(owner, call).payouts, call, ({ id, blockHeight, amount, at, txid, status }) => ({
      id,
      blockHeight,
      amount: String(amount),
      createdAt: iso(at),
      transactionId: txid,
      status:
        status ??
        (ledger.read().transactions.get(txid)?.height === undefined ? "pending" : "confirmed"),
    })),
  );

  // Has no owner check, unlike requireProfile, since test commands may act on anyone's profile.
  const findProfile = (username: string): Profile =>
    state().profiles.find((profile) => profile.username === username) ??
    reject(404, "There is no such profile.");

  return {
    /** Adds a registered user. Returns their profiles. */
    user(input: z.input<typeof userSchema>) {
      const { email: name, password, profiles } = userSchema.parse(input);
      // An existing user with this address is overwritten, which changes the password, but
      // profiles added earlier remain.
      state().users[name] = { id: name, email: name, lock: hashPassword(name, password) };
      const made = profiles.map(({ description = "", ...form }) =>
        newProfile(name, { ...form, description }),
      );
      state().profiles.push(...made);
      save();
      return made.map(profileJson);
    },
    /** The miners' usernames of all profiles, newest first. */
    usernames: () =>
      state()
        .profiles.map(({ username }) => username)
        .reverse(),
    expire(input: z.input<typeof expireSchema>) {
      // Empties the whole table, so the tokens of all users go at once. The schema limits the key
      // to the two token tables.
      state()[expireSchema.parse(input).what] = {};
      save();
    },
    /** Replaces the three workers that a new profile has. `online` is in ms. */
    setWorkers(input: z.input<typeof workersSchema>) {
      const { username, workers } = workersSchema.parse(input);
      // Turns a duration into a start time, which get-miner-detail turns back, so the time online
      // keeps growing after this call.
      const since = (online: number) => Date.now() - online;
      findProfile(username).workers = workers.map(({ online, ...worker }) => ({
        ...worker,
        since: since(online),
      }));
      save();
    },
    /** Gives a profile a history. Its payouts aren't on the chain. */
    past(input: z.input<typeof pastSchema>) {
      const { username, ranges, payouts } = pastSchema.parse(input);
      const profile = findProfile(username);
      if (profile.workers.length === 0) profile.workers = threeWorkers(username);
      // Counts down so that the oldest range is closed first: with 3 ranges, they're dated three,
      // two, and then one RANGE_MS ago.
      for (let left = ranges; left > 0; left -= 1) {
        closeRange(profile, Date.now() - left * RANGE_MS);
      }
      for (let left = payouts; left > 0; left -= 1) {
        const at = Date.now() - left * PAYOUT_MS;
        const txid = randomBytes(32).toString("hex");
        // Raised by the same amount as the payout, so that the made-up history doesn't pay out
        // more than was mined.
        profile.mined += 1_250_000;
        addPayout(profile, { amount: 1_250_000, at, txid, blockHeight: 900, status: "confirmed" });
      }
      save();
    },
    // Goes straight to closing and paying, so it works while the pool is held and before the
    // payout is due.
    payNow(input: z.input<typeof usernameSchema>) {
      const profile = findProfile(usernameSchema.parse(input).username);
      closeRange(profile);
      pay(profile);
      save();
      return { txid: profile.payouts[0]?.txid };
    },
    /** While held, the pool doesn't close block ranges or pay on its own. */
    hold(input: z.input<typeof holdSchema>) {
      state().isHeld = holdSchema.parse(input).hold;
      save();
    },
  };
}
