// The swap relay's rewards. Anyone can read them, and they're paid automatically after a swap is completed.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { ownerOf, parseAddress } from "../mainChain/addresses";
import { type Network, networkOf } from "../mainOrTest";
import { payCoin } from "../payouts";
import { createJobRunner } from "../relays/jobs";
import { type Call, type ServiceContext, Reply } from "../service";
import {
  type Airdrop,
  airdropFor,
  COINS,
  DEFAULT_RULES,
  type Rule,
  type Rules,
} from "../swap/airdrops";
import { isOver, type Order } from "../swap/orders";
import { hotWalletOf } from "../swap/hotWallets";
import { inBaseUnits } from "../swap/terms";

/**
 * Amounts stay strings, so no digits are lost to floating point. "0.5" and "12" pass, while ".5",
 * "-1" and "1e3" don't.
 */
const decimal = z.string().regex(/^\d+(\.\d+)?$/);
/**
 * A rule may be given in part. The fields left out keep their current values, see `change` below.
 */
const ruleSchema = z
  .strictObject({ claims: z.int().nonnegative(), reward: decimal, threshold: decimal })
  .partial();
const changeSchema = z.strictObject({
  isEnabled: z.boolean().optional(),
  buy: ruleSchema.optional(),
  sell: z.partialRecord(z.enum(["ethereum", "bsc", "tron"]), ruleSchema).optional(),
  /** While true, no rewards are paid. */
  isHeld: z.boolean().optional(),
  /** How many of the next rewards fail. */
  failing: z.int().nonnegative().optional(),
  /** How long a reward waits before each step, in ms. */
  pause: z.int().nonnegative().optional(),
});

/**
 * Saved as a whole under one name. `failing` counts down with each reward that fails.
 */
type State = {
  rules: Rules;
  isHeld: boolean;
  failing: number;
  pause: number;
};

const POLL_SECONDS = 3;
const iso = (time: number) => new Date(time).toISOString();
const errorReply = (status: number, code: string) => new Reply(status, { code, message: code });

/**
 * The main chain's explorer wants "0x" before the hash, and Tron's has its transaction pages
 * behind a "#".
 */
function explorerUrl(origin: string, { network, chain, hash }: Airdrop): string {
  const net = `${origin}/net/${network}`;
  if (chain === "norvane") return `${net}/explorer/tx/0x${hash}`;
  return `${net}/explorers/${chain}/${chain === "tron" ? "#/transaction" : "tx"}/${hash}`;
}

const recordJson = (airdrop: Airdrop) => ({
  id: airdrop.id,
  status: airdrop.status,
  direction: airdrop.direction,
  triggered_at: iso(airdrop.triggeredAt),
  reward: {
    chain: airdrop.chain,
    network: airdrop.network === "main" ? "mainnet" : "testnet",
    asset: airdrop.asset,
    amount: airdrop.amount,
  },
  reward_tx_hash: airdrop.hash,
});

export function airdrops(context: ServiceContext) {
  const { route, keep, airdrops: store, swapOrders } = context;
  const state = keep<State>("airdropRules", () => ({
    rules: DEFAULT_RULES,
    isHeld: false,
    failing: 0,
    pause: 1000,
  }));
  // Merges only the top level, so whoever changes `rules` has to pass the complete rules.
  const change = (changes: Partial<State>) => state.set({ ...state.value, ...changes });
  // A swap has at most one airdrop. `addDueAirdrops` relies on this lookup to keep it so.
  const find = (swapId: string) => store.all().find((airdrop) => airdrop.swapId === swapId);
  const tovi = (network: Network) => hotWalletOf(context, { network, chain: "norvane" });

  // Records an airdrop for each rewardable order that was completed at least `pause` ago. Swaps
  // that earn nothing are recorded as well, which keeps them from being judged again under later
  // rules.
  function addDueAirdrops() {
    const { pause, rules } = state.value;
    const now = Date.now();
    // With a pause of 1000, an order completed at 5000 is due from 6000 on. Without a completion
    // time, `now` takes its place, so the order isn't due unless the pause is 0.
    const isDue = ({ id, isRewardable, statusAt }: Order) =>
      isRewardable && (statusAt.completed ?? now) <= now - pause && !find(id);
    for (const order of swapOrders.all().filter(isDue)) {
      const earned = airdropFor(context, order, rules, tovi(order.network).decimals);
      store.add({ ...earned, id: randomUUID(), triggeredAt: now });
    }
  }

  // Ends a pending reward as "failed" or "success". If `payCoin` throws, the status isn't touched
  // and the reward is still pending.
  async function pay({ id, network, chain, to, amount }: Airdrop) {
    const { failing } = state.value;
    if (failing > 0) {
      // Uses up one of the requested failures, so with `failing` at 2, the next two rewards fail
      // and the third is paid.
      change({ failing: failing - 1 });
      store.change(id, { status: "failed" });
      return;
    }
    const sum = inBaseUnits(amount, COINS[chain].decimals);
    const hash = await payCoin(context, { network, chain }, to, sum);
    store.change(id, { status: "success", hash, completedAt: Date.now() });
  }

  // The pause is passed as a function because a test can change it while the job is running.
  const startJob = createJobRunner(
    context,
    () => state.value.pause,
    async () => {
      // Listed before new airdrops are added, so a new one stays pending until a later run and
      // clients get to see that status. While rewards are held, new ones are still recorded, but
      // none are paid.
      const waiting = store.all().filter(({ status, isHeld }) => status === "pending" && !isHeld);
      addDueAirdrops();
      if (!state.value.isHeld) for (const airdrop of waiting) await pay(airdrop);
      return true;
    },
  );
  startJob("all");

  const base = "/net/:network/swap-relay/swap/airdrop";

  const ruleJson = (network: Network, asset: string, { claims, reward, threshold }: Rule) => ({
    max_claims: claims,
    reward_amount: reward,
    reward_asset: asset,
    threshold_tovi: threshold,
    threshold_tovi_raw: String(inBaseUnits(threshold, tovi(network).decimals)),
  });
  route(`GET ${base}/config`, (call) => {
    const network = networkOf(call);
    const { address: identifier, symbol, decimals } = tovi(network);
    const { isEnabled, buy, sell } = state.value.rules;
    const chains = (["ethereum", "bsc", "tron"] as const).map((chain) => [
      chain,
      ruleJson(network, COINS[chain].asset, sell[chain]),
    ]);
    return {
      enabled: isEnabled,
      tovi: { identifier, symbol, decimals },
      buy: ruleJson(network, COINS.norvane.asset, buy),
      sell: { chains: Object.fromEntries(chains) },
    };
  });

  // Tells a client that polls after a swap whether the reward is still to come, paid, failed or
  // not earned.
  route(`GET ${base}/:swapId`, (call) => {
    const order = swapOrders.find(decodeURIComponent(call.params.swapId ?? ""));
    // Covers an unknown swap too, as the network is then undefined. A swap on the other network is
    // treated as unknown.
    if (order?.network !== networkOf(call)) return errorReply(404, "SWAP_NOT_FOUND");
    const airdrop = find(order.id);
    if (!airdrop) {
      // 409 means that asking again makes sense: the swap is still going on, or its reward hasn't
      // been recorded yet. 404 is for a swap that ended without a right to a reward.
      return !isOver(order) || order.isRewardable
        ? errorReply(409, "AIRDROP_NOT_READY")
        : errorReply(404, "AIRDROP_NOT_FOUND");
    }
    const { id, status, hash, amount, asset, direction } = airdrop;
    // Everything but "pending" is final, including "failed" and "ineligible". The reward's details
    // are only there after a success.
    return {
      status,
      terminal: status !== "pending",
      poll_after_seconds: POLL_SECONDS,
      ...(status === "success" && {
        airdrop: {
          notification_id: id,
          reward_tx_hash: hash,
          reward_amount: amount,
          reward_asset: asset,
          direction,
        },
      }),
    };
  });

  /** Newest first, without the swaps that earned nothing. */
  const rewardsOf = (call: Call): Airdrop[] => {
    const network = networkOf(call);
    // A missing or invalid address never gets to `ownerOf`. A valid one is traced to its account,
    // since airdrops are stored by account.
    const address = parseAddress(network, call.query.get("norvane_address") ?? "");
    const account = address && ownerOf(network, address);
    // The filters make a new array, so sorting doesn't change the order of the store's own list.
    return store
      .all()
      .filter((one) => one.network === network && one.account === account)
      .filter(({ status }) => status !== "ineligible")
      .sort((one, other) => other.triggeredAt - one.triggeredAt);
  };
  route(`GET ${base}/history`, (call) => {
    const wantedStatus = call.query.get("status") ?? "all";
    const items = rewardsOf(call).filter(
      ({ status }) => wantedStatus === "all" || status === wantedStatus,
    );
    // The limit applies after the status filter, so it counts only matching rewards.
    return { items: items.slice(0, Number(call.query.get("limit") ?? 50)).map(recordJson) };
  });
  route(`GET ${base}/history/:id`, (call) => {
    // Searches only the rewards of the address in the query, so this call needs `norvane_address`
    // as well, and another account's ID gives 404.
    const airdrop = rewardsOf(call).find(({ id }) => id === call.params.id);
    if (!airdrop) return errorReply(404, "AIRDROP_NOT_FOUND");
    return {
      ...recordJson(airdrop),
      swap_id: airdrop.swapId,
      ...(airdrop.completedAt && { completed_at: iso(airdrop.completedAt) }),
      ...(airdrop.hash && { explorer_url: explorerUrl(call.origin, airdrop) }),
    };
  });

  return {
    /** Changes the rules, and sets whether rewards are held back or fail. */
    change(input: z.input<typeof changeSchema>) {
      // `sell` defaults to an empty object so that it can be read for each chain below. `rest`
      // holds `isHeld`, `failing` and `pause`, if given.
      const { isEnabled, buy, sell = {}, ...rest } = changeSchema.parse(input);
      const { rules } = state.value;
      const chains = ["ethereum", "bsc", "tron"] as const;
      // Rules are merged field by field into new objects: `{ buy: { reward: "5" } }` keeps the
      // claims and threshold of `buy` and all of `sell`. The default rules aren't modified.
      change({
        ...rest,
        rules: {
          isEnabled: isEnabled ?? rules.isEnabled,
          buy: { ...rules.buy, ...buy },
          sell: Object.fromEntries(
            chains.map((chain) => [chain, { ...rules.sell[chain], ...sell[chain] }]),
          ) as Rules["sell"],
        },
      });
    },
    /** Oldest first, including the swaps that earned nothing. */
    rewards: () => store.all(),
  };
}
