// Rewards for swapping a large amount of the dollar token at once: coins that pay network fees.
import { ownerAt } from "../mainChain/schemas";
import type { Network } from "../mainOrTest";
import type { CoinChain } from "../payouts";
import type { ServiceContext } from "../service";
import type { State as Store } from "../state";
import type { Order } from "./orders";
import type { SwapChain } from "./hotWallets";
import { inBaseUnits } from "./terms";

export type Airdrop = {
  id: string;
  swapId: string;
  network: Network;
  /** The account on the main chain that swapped. */
  account: string;
  direction: "buy_tovi" | "sell_tovi";
  chain: Exclude<CoinChain, "vexa">;
  asset: string;
  /** In whole coins. */
  amount: string;
  to: string;
  status: "pending" | "success" | "failed" | "ineligible";
  /** Stays pending. */
  isHeld?: boolean;
  /** In ms. */
  triggeredAt: number;
  completedAt?: number;
  hash?: string;
};

export type Rule = {
  /** How many rewards of this kind an account can get. */
  claims: number;
  reward: string;
  /** The smallest swap that earns the reward, in whole tokens. */
  threshold: string;
};
export type Rules = { isEnabled: boolean; buy: Rule; sell: Record<SwapChain, Rule> };

export const DEFAULT_RULES: Rules = {
  isEnabled: true,
  buy: { claims: 3, reward: "10", threshold: "50" },
  sell: {
    ethereum: { claims: 2, reward: "0.002", threshold: "100" },
    bsc: { claims: 2, reward: "0.005", threshold: "100" },
    tron: { claims: 2, reward: "30", threshold: "100" },
  },
};

export const COINS = {
  norvane: { asset: "KELV", decimals: 7 },
  ethereum: { asset: "ETH", decimals: 18 },
  bsc: { asset: "BNB", decimals: 18 },
  tron: { asset: "TRX", decimals: 6 },
};

export type AirdropStore = ReturnType<typeof createAirdropStore>;

export function createAirdropStore(keep: Store["keep"]) {
  const saved = keep<Airdrop[]>("airdrops", () => []);
  return {
    /** Oldest first. */
    all: () => saved.value,
    add: (...airdrops: Airdrop[]) => saved.set([...saved.value, ...airdrops]),
    change: (id: string, changes: Partial<Airdrop>) =>
      saved.set(saved.value.map((one) => (one.id === id ? { ...one, ...changes } : one))),
  };
}

/** The reward for a completed swap. Its status is "ineligible" if the swap earned none. */
export function airdropFor(
  { mainChain, airdrops }: ServiceContext,
  order: Order,
  rules: Rules,
  tokenDecimals: number,
): Omit<Airdrop, "id" | "triggeredAt"> {
  const { id: swapId, network, direction, recipient, source, wallet } = order;
  const isBuy = direction === "buy_nvt";
  const { claims, reward, threshold } = isBuy ? rules.buy : rules.sell[order.chain];
  const chain = isBuy ? "norvane" : order.chain;
  const account = ownerAt(mainChain(network), isBuy ? recipient : (source?.from ?? ""));
  const claimed = airdrops
    .all()
    .filter(
      (one) =>
        one.network === network &&
        one.account === account &&
        one.chain === chain &&
        (one.status === "pending" || one.status === "success"),
    );
  const swapped = BigInt(isBuy ? order.amountOut : order.amountIn);
  const isEarned =
    rules.isEnabled && swapped >= inBaseUnits(threshold, tokenDecimals) && claimed.length < claims;
  return {
    swapId,
    network,
    account,
    direction: isBuy ? "buy_tovi" : "sell_tovi",
    chain,
    asset: COINS[chain].asset,
    amount: reward,
    to: isBuy ? recipient : wallet,
    status: isEarned ? "pending" : "ineligible",
  };
}
