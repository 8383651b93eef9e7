// A mining pool: people register with a code from a letter, make profiles, and are paid in real KELV of the main chain.
import { randomBytes } from "node:crypto";
import { z } from "zod";
import { ownerAt } from "../mainChain/forms";
import { KELV } from "../mainChain/tokens";
import {
  addPayout,
  type Book,
  closeRange,
  hashPassword,
  newProfile,
  openMiningBook,
  PAYOUT_MS,
  type Profile,
  RANGE_MS,
  threeWorkers,
} from "../mining/book";
import { createMiningAuth, refuse } from "../mining/people";
import type { Call, Desk } from "../service";

const STEP_MS = 1000;

const profileForm = z.object({
  name: z.string().trim().min(1).max(32),
  description: z.string().max(200),
  walletAddress: z.string(),
});
const email = z.string().toLowerCase();
const userOrder = z.strictObject({
  email,
  password: z.string().default("miner_2026"),
  profiles: z.array(profileForm.partial({ description: true })).default([]),
});
const ofOrder = z.strictObject({ username: z.string() });
const workersOrder = ofOrder.extend({
  workers: z.array(
    z.strictObject({
      name: z.string(),
      ip: z.string().default("192.168.1.30"),
      hashrate: z.string(),
      online: z.number().default(0),
    }),
  ),
});
const pastOrder = ofOrder.extend({
  ranges: z.int().nonnegative().default(0),
  payouts: z.int().nonnegative().default(0),
});
const expireOrder = z.strictObject({ what: z.enum(["accessTokens", "refreshTokens"]) });
const holdOrder = z.strictObject({ hold: z.boolean() });

const iso = (time: number) => new Date(time).toISOString();

export function miningPool(desk: Desk) {
  const kept = openMiningBook(desk);
  const book = (): Book => kept.value;
  const save = () => kept.set(kept.value);
  const ledger = desk.mainChain("main");

  /** Everything that is due goes out, and the user finds it in his wallet. */
  const pay = (profile: Profile) => {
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
    addPayout(profile, { amount, txid, at: Date.now(), blockHeight: ledger.read().height });
  };
  const goOn = () => {
    const { profiles, isHeld } = book();
    const now = Date.now();
    const due = isHeld ? [] : profiles.filter(({ nextRangeAt }) => nextRangeAt <= now);
    for (const profile of due) {
      closeRange(profile);
      profile.nextRangeAt = now + RANGE_MS;
      if (profile.nextPayoutAt > now) continue;
      pay(profile);
      profile.nextPayoutAt = now + PAYOUT_MS;
    }
    if (due.length > 0) save();
  };
  const timer = setInterval(() => {
    try {
      goOn();
    } catch (error) {
      console.error("[local network]", error);
    }
  }, STEP_MS);
  desk.atEnd(() => clearInterval(timer));

  const { open, own } = createMiningAuth(desk, book, save);
  open("GET /mining-pools", () => [
    { host: "stratum.torvik.localhost", port: 3333 },
    { host: "backup.torvik.localhost", port: 3334 },
  ]);

  const checked = (owner: string, body: unknown, id?: string) => {
    const form = profileForm.parse(body);
    try {
      ownerAt(ledger, form.walletAddress);
    } catch {
      refuse(400, "Payouts go to addresses of the main net only.");
    }
    const isTaken = book().profiles.some(
      (other) => other.owner === owner && other.id !== id && other.name === form.name,
    );
    if (isTaken) refuse(409, "This tag is in use.");
    return form;
  };
  /** Nobody learns whether another user has such a profile. */
  const mine = (owner: string, isIt: (profile: Profile) => boolean): Profile =>
    book().profiles.find((profile) => profile.owner === owner && isIt(profile)) ??
    refuse(404, "There is no such profile.");
  const byId = (owner: string, { params }: Call) => mine(owner, ({ id }) => id === params.id);
  const byName = (owner: string, name: string | null | undefined) =>
    mine(owner, ({ username }) => username === name);
  const json = ({ id, name, description, walletAddress, username, password }: Profile) => ({
    id,
    name,
    description,
    walletAddress,
    username,
    password,
  });
  const pageOf = <Row>(rows: Row[], { query }: Call, row: (one: Row) => object) => {
    const [limit, offset] = ["limit", "offset"].map((name) => Number(query.get(name) ?? 0));
    return { data: rows.slice(offset, offset! + limit!).map(row), total: rows.length };
  };

  own("GET /api/mining-account", (owner) =>
    book()
      .profiles.filter((profile) => profile.owner === owner)
      .map(json),
  );
  own("POST /api/mining-account", (owner, { body }) => {
    const profile = newProfile(owner, checked(owner, body));
    book().profiles.push(profile);
    return json(profile);
  });
  own("PUT /api/mining-account/:id", (owner, call) => {
    const profile = byId(owner, call);
    Object.assign(profile, checked(owner, call.body, profile.id));
  });
  own("GET /api/stat-miner/get-miner-detail/:username", (owner, { params }) => {
    const { username, workers } = byName(owner, params.username);
    return workers.map(({ since, ...worker }) => ({
      username,
      ...worker,
      rawOnline: Date.now() - since,
    }));
  });
  own("GET /api/mining-account/:id/payout-overview", (owner, call) => {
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
  own("GET /api/mining-account/:id/mining-block-range", (owner, call) =>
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
  own("GET /api/mining-account/reward-by-block-range", (owner, call) =>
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
  own("GET /api/mining-account/:id/payout-history", (owner, call) =>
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

  const named = (username: string): Profile =>
    book().profiles.find((profile) => profile.username === username) ??
    refuse(404, "There is no such profile.");

  return {
    /** Somebody who has registered before. Resolves to his profiles. */
    user(order: z.input<typeof userOrder>) {
      const { email: name, password, profiles } = userOrder.parse(order);
      book().users[name] = { id: name, email: name, lock: hashPassword(name, password) };
      const made = profiles.map(({ description = "", ...form }) =>
        newProfile(name, { ...form, description }),
      );
      book().profiles.push(...made);
      save();
      return made.map(json);
    },
    /** The miners' user names of all profiles, the newest first. */
    usernames: () =>
      book()
        .profiles.map(({ username }) => username)
        .reverse(),
    expire(order: z.input<typeof expireOrder>) {
      book()[expireOrder.parse(order).what] = {};
      save();
    },
    /** In place of the three that a profile begins with; `online` in ms. Without any there is nothing to see. */
    setWorkers(order: z.input<typeof workersOrder>) {
      const { username, workers } = workersOrder.parse(order);
      const since = (online: number) => Date.now() - online;
      named(username).workers = workers.map(({ online, ...worker }) => ({
        ...worker,
        since: since(online),
      }));
      save();
    },
    /** Gives a profile a past. Its payouts never reached a wallet. */
    past(order: z.input<typeof pastOrder>) {
      const { username, ranges, payouts } = pastOrder.parse(order);
      const profile = named(username);
      if (profile.workers.length === 0) profile.workers = threeWorkers(username);
      for (let left = ranges; left > 0; left -= 1) {
        closeRange(profile, Date.now() - left * RANGE_MS);
      }
      for (let left = payouts; left > 0; left -= 1) {
        const at = Date.now() - left * PAYOUT_MS;
        const txid = randomBytes(32).toString("hex");
        profile.mined += 1_250_000;
        addPayout(profile, { amount: 1_250_000, at, txid, blockHeight: 900, status: "confirmed" });
      }
      save();
    },
    payNow(order: z.input<typeof ofOrder>) {
      const profile = named(ofOrder.parse(order).username);
      closeRange(profile);
      pay(profile);
      save();
      return { txid: profile.payouts[0]?.txid };
    },
    /** No range closes and nothing is paid until it is let go. */
    hold(order: z.input<typeof holdOrder>) {
      book().isHeld = holdOrder.parse(order).hold;
      save();
    },
  };
}
