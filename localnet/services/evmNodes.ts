// The nodes of Ethereum, BNB Smart Chain and the layer-2 chain.
import { type Hex, keccak256 } from "viem";
import { z } from "zod";
import { openAssetTransfers } from "../evm/assetTransfers";
import { type EvmChain, TRANSFER } from "../evm/chain";
import { evmFactsOf } from "../evm/facts";
import { word } from "../evm/genesis";
import { EVM_NETWORKS, type EvmNetworkName, tokenAddress } from "../evm/networks";
import { transferPage } from "../factsPage";
import { NodeRefusal } from "../jsonRpc";
import { network } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import type { Call, Desk } from "../service";

const chainNames = Object.keys(EVM_NETWORKS) as [EvmNetworkName, ...EvmNetworkName[]];
const chain = z.enum(chainNames).default("ethereum");
const address = z.string().regex(/^0x[0-9a-f]{40}$/i);
const which = { chain, network };

const payOrder = z.strictObject({
  ...which,
  to: address,
  /** In base units. */
  amount: z.string().regex(/^\d+$/),
  /** "USDT", "USDC" or a contract; the chain's own coin when left out. */
  token: z.string().optional(),
});
const pastOrder = z.strictObject({ ...which, of: address, transfers: z.int().positive() });
const balanceOrder = z.strictObject({
  ...which,
  of: address,
  token: z.string(),
  /** In base units. */
  amount: z.string().regex(/^\d+$/),
});
const changeOrder = z.strictObject({
  welcomeCoins: z.boolean().optional(),
  /** How far the lists of transfers are behind their chains, in seconds. */
  listingLag: z.number().nonnegative().optional(),
});
const holdOrder = z.strictObject({ ...which, hold: z.boolean() });
const mineOrder = z.strictObject(which);
const feesOrder = z.strictObject({
  ...which,
  /** In wei per gas. */
  baseFee: z.string().regex(/^\d+$/),
});
const loseOrder = z.strictObject({ ...which, count: z.int().positive().default(1) });
const clockOrder = z.strictObject({ ...which, seconds: z.int().positive() });

/**
 * A public node has no accounts of its own and takes no orders about its blocks. Nor does it fill in what a transaction
 * lacks: ours would estimate the gas as at its last block, long after which rewards have grown and locks have ended.
 */
const isPublic = (method: string) =>
  /^(eth|net|web3)_/.test(method) &&
  !/^eth_(send(Unsigned)?Transaction|sign|accounts|fillTransaction)/.test(method);

/** How a call begins that asks for somebody's tokens. */
const BALANCE_OF = /^0x70a082310{24}/;

const WELCOME_COINS = 10n ** 18n;
const WELCOME_TOKENS = 1000n;

/** Whoever asks for the balance of an address that the chain has never seen is new here. */
async function giveWelcome(evm: EvmChain, holder: string) {
  const [balance, sent] = await Promise.all([
    evm.read("eth_getBalance", [holder, "latest"]),
    evm.read("eth_getTransactionCount", [holder, "latest"]),
  ]);
  if (Number(balance) > 0 || Number(sent) > 0) return;
  // While blocks are held back, a gift waits as well.
  if (Number(await evm.read("eth_getBalance", [holder, "pending"])) > 0) return;
  await evm.give(holder, WELCOME_COINS);
  for (const token of evm.genesis.tokens) {
    await evm.give(holder, WELCOME_TOKENS * 10n ** BigInt(token.decimals), token.address);
  }
}

/** Whose wallet somebody looks into: its coins, its tokens or its past. */
function holderIn(method: string, [first]: readonly unknown[]): string | undefined {
  const { fromAddress, data, input } = Object(first) as Record<string, unknown>;
  const asked = {
    eth_getBalance: first,
    // What an address has received is also asked of those that somebody pays to.
    alchemy_getAssetTransfers: fromAddress,
    eth_call: String(data ?? input).replace(BALANCE_OF, "0x"),
  }[method];
  return address.safeParse(asked).data;
}

/** Coins and tokens by turns, in and out. Each amount is another one. */
function pastOf(evm: EvmChain, holder: string, transfers: number) {
  const [token] = evm.genesis.tokens;
  const other = `0x${"5".repeat(40)}`;
  const transfer = (at: number) => {
    const isOut = at % 4 > 1;
    const party = { from: isOut ? holder : undefined };
    const to = isOut ? other : holder;
    // What comes in also pays for what goes out.
    const amount = BigInt(at + 1) * 10n ** 12n + (isOut ? 0n : 10n ** 15n);
    if (at % 2 === 0 || !token) return { ...party, to, value: amount };
    return { ...party, to: token.address, data: TRANSFER + word(to) + word(amount) };
  };
  return evm.sendManyFromFaucet(Array.from({ length: transfers }, (_, at) => transfer(at)));
}

export function evmNodes({ route, outside, keep, evmChain }: Desk) {
  const settings = keep("evmNodes", () => ({
    welcomeCoins: true,
    listingLag: 0,
  }));
  const losing = keep<Record<string, number>>("evmNodes-losing", () => ({}));
  const open = (name: EvmNetworkName, net: "main" | "test") => {
    const evm = evmChain(name, net);
    // As at the public provider, whose list of BNB Smart Chain lacks what contracts pay out.
    const transfers = openAssetTransfers(
      evm,
      name === "bsc" ? ["external", "erc20"] : ["external", "erc20", "internal"],
    );
    return { transfers, welcome: oneByOne((holder: string) => giveWelcome(evm, holder)) };
  };
  const chains = Object.fromEntries(
    chainNames.map((name) => [name, { main: open(name, "main"), test: open(name, "test") }]),
  ) as Record<EvmNetworkName, Record<"main" | "test", ReturnType<typeof open>>>;

  const isLost = (name: EvmNetworkName, net: "main" | "test"): boolean => {
    const left = losing.value[`${name}-${net}`] ?? 0;
    if (left > 0) losing.set({ ...losing.value, [`${name}-${net}`]: left - 1 });
    return left > 0;
  };

  async function answer({ body, params: path }: Call, name: EvmNetworkName): Promise<unknown> {
    const { method, params } = body as { method: string; params?: unknown };
    const net = path.network === "main" ? "main" : "test";
    const evm = evmChain(name, net);
    const { transfers, welcome } = chains[name][net];
    if (settings.value.welcomeCoins) {
      const holder = holderIn(method, (params ?? []) as unknown[]);
      if (holder) await welcome(holder);
    }
    if (method === "alchemy_getAssetTransfers") {
      const { listingLag } = settings.value;
      // A chain's clock may have been moved ahead.
      return transfers(params, listingLag > 0 ? Date.now() / 1000 - listingLag : undefined);
    }
    if (method === "eth_sendRawTransaction") {
      const signed = (params as Hex[])[0]!;
      return isLost(name, net) ? keccak256(signed) : evm.send(signed);
    }
    if (name === "vexa" && /^eth_(call|estimateGas)$/.test(method)) {
      // Else it would run at the time of the last block: rewards would stand still, and ended locks hold.
      const [call, block = "latest", state = null] = (params ?? []) as unknown[];
      const time = `0x${evm.now().toString(16)}`;
      return evm.read(method, [call, block, state, { time }]);
    }
    if (!isPublic(method)) throw new NodeRefusal(-32601, `The method ${method} is not available.`);
    if (method === "eth_getBlockByNumber" && !String((params as unknown[])[0]).startsWith("0x")) {
      await evm.refresh();
    }
    return evm.read(method, params ?? []);
  }

  for (const name of chainNames) {
    const serve = async (call: Call) => {
      const { id = null } = Object(call.body) as { id?: unknown };
      try {
        return { jsonrpc: "2.0", id, result: (await answer(call, name)) ?? null };
      } catch (error) {
        if (!(error instanceof NodeRefusal)) throw error;
        const { code, message, data } = error;
        return { jsonrpc: "2.0", id, error: { code, message, data } };
      }
    };
    route(`POST /net/:network/${name}`, serve);
    // DApps stand elsewhere, and ask the chains, too.
    outside(`POST /net/:network/${name}`, serve);
  }

  // The layer-2 chain has an explorer of its own.
  for (const name of chainNames.filter((each) => each !== "vexa")) {
    route(`GET /net/:network/explorers/${name}/tx/:hash`, async ({ params }) => {
      const evm = evmChain(name, params.network === "main" ? "main" : "test");
      const hash = params.hash ?? "";
      return transferPage(hash, await evmFactsOf(evm, hash));
    });
  }

  return {
    /** Whether addresses hold coins and tokens when they are seen first, and how soon transfers are listed. */
    change: (order: z.input<typeof changeOrder>) =>
      settings.set({ ...settings.value, ...changeOrder.parse(order) }),
    /** Pays from the faucet. Resolves to the transaction's hash, once it is in a block. */
    pay(order: z.input<typeof payOrder>) {
      const { chain: name, network: net, to, amount, token } = payOrder.parse(order);
      const contract = token && (tokenAddress(name, net, token) ?? address.parse(token));
      return evmChain(name, net).give(to, BigInt(amount), contract);
    },
    /** Gives an address a history, sent and received, in the chain's coin and its first token. */
    async past(order: z.input<typeof pastOrder>) {
      const { chain: name, network: net, of, transfers } = pastOrder.parse(order);
      const evm = evmChain(name, net);
      if (settings.value.welcomeCoins) await chains[name][net].welcome(of);
      await pastOf(evm, of, transfers);
    },
    /** A transfer that waits for its block fails when it can't be paid any more. */
    async setTokenBalance(order: z.input<typeof balanceOrder>) {
      const { chain: name, network: net, of, token, amount } = balanceOrder.parse(order);
      const contract = tokenAddress(name, net, token) ?? address.parse(token);
      await evmChain(name, net).setTokenBalance(of, contract, BigInt(amount));
    },
    /** Lets transactions wait for `mine`, or gives each its block at once. */
    holdBlocks(order: z.input<typeof holdOrder>) {
      const { chain: name, network: net, hold } = holdOrder.parse(order);
      return evmChain(name, net).holdBlocks(hold);
    },
    /** Takes the next transfers, and forgets them. */
    lose(order: z.input<typeof loseOrder> = {}) {
      const { chain: name, network: net, count } = loseOrder.parse(order);
      losing.set({ ...losing.value, [`${name}-${net}`]: count });
    },
    mine(order: z.input<typeof mineOrder> = {}) {
      const { chain: name, network: net } = mineOrder.parse(order);
      return evmChain(name, net).mine();
    },
    changeFees(order: z.input<typeof feesOrder>) {
      const { chain: name, network: net, baseFee } = feesOrder.parse(order);
      return evmChain(name, net).setBaseFee(BigInt(baseFee));
    },
    /** Moves a chain's clock ahead, say past the deadline of a signed request. */
    moveClock(order: z.input<typeof clockOrder>) {
      const { chain: name, network: net, seconds } = clockOrder.parse(order);
      evmChain(name, net).moveClock(seconds);
    },
  };
}
