// The nodes of Ethereum, BNB Smart Chain, and the layer-2 chain.
import { type Hex, keccak256 } from "viem";
import { z } from "zod";
import { createTransferFinder } from "../evm/assetTransfers";
import { type EvmChain, TRANSFER } from "../evm/chain";
import { evmFactsOf } from "../evm/facts";
import { word } from "../evm/genesis";
import { EVM_NETWORKS, type EvmNetworkName, tokenAddress } from "../evm/networks";
import { transferPage } from "../factsPage";
import { RpcError } from "../jsonRpc";
import { networkSchema } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import type { Call, ServiceContext } from "../service";

const chainNames = Object.keys(EVM_NETWORKS) as [EvmNetworkName, ...EvmNetworkName[]];
const chainSchema = z.enum(chainNames).default("ethereum");
const addressSchema = z.string().regex(/^0x[0-9a-f]{40}$/i);
const chainFields = { chain: chainSchema, network: networkSchema };

const paySchema = z.strictObject({
  ...chainFields,
  to: addressSchema,
  /** In base units. */
  amount: z.string().regex(/^\d+$/),
  /** "USDT", "USDC", or a contract's address. Without it, the chain's native coin. */
  token: z.string().optional(),
});
const pastSchema = z.strictObject({
  ...chainFields,
  of: addressSchema,
  transfers: z.int().positive(),
});
const balanceSchema = z.strictObject({
  ...chainFields,
  of: addressSchema,
  token: z.string(),
  /** In base units. */
  amount: z.string().regex(/^\d+$/),
});
const changeSchema = z.strictObject({
  welcomeCoins: z.boolean().optional(),
  /** How long it takes for a transfer to be listed, in seconds. */
  listingLag: z.number().nonnegative().optional(),
});
const holdSchema = z.strictObject({ ...chainFields, hold: z.boolean() });
const mineSchema = z.strictObject(chainFields);
const feesSchema = z.strictObject({
  ...chainFields,
  /** In wei per gas. */
  baseFee: z.string().regex(/^\d+$/),
});
const loseSchema = z.strictObject({ ...chainFields, count: z.int().positive().default(1) });
const clockSchema = z.strictObject({ ...chainFields, seconds: z.int().positive() });

/**
 * Whether public nodes offer this method. They have no accounts of their own, don't let callers control their blocks,
 * and don't fill in missing fields of a transaction. Our node could fill them in, but it would estimate the gas as of
 * its last block, and by now rewards may have grown and locks may have ended.
 */
const isPublic = (method: string) =>
  /^(eth|net|web3)_/.test(method) &&
  !/^eth_(send(Unsigned)?Transaction|sign|accounts|fillTransaction)/.test(method);

/** Real nodes don't estimate the gas of a transaction whose sender can't cover its value. Ours would. */
async function assertCovered(evm: EvmChain, [transaction]: readonly unknown[]) {
  const { from, value } = Object(transaction) as { from?: string; value?: string };
  if (!from || !value) return;
  const balance = (await evm.read("eth_getBalance", [from, "latest"])) as string;
  if (BigInt(value) > BigInt(balance))
    throw new RpcError(-32000, "insufficient funds for transfer");
}

/** The start of a `balanceOf` call, up to the holder's address. */
const BALANCE_OF = /^0x70a082310{24}/;

const WELCOME_COINS = 10n ** 18n;
const WELCOME_TOKENS = 1000n;

/** Gives coins and tokens to an address that the chain has never seen, since it's probably a new user's. */
async function giveWelcomeCoins(evm: EvmChain, holder: string) {
  const [balance, sent] = await Promise.all([
    evm.read("eth_getBalance", [holder, "latest"]),
    evm.read("eth_getTransactionCount", [holder, "latest"]),
  ]);
  if (Number(balance) > 0 || Number(sent) > 0) return;
  // While blocks are held back, an earlier gift may still be pending.
  if (Number(await evm.read("eth_getBalance", [holder, "pending"])) > 0) return;
  await evm.give(holder, WELCOME_COINS);
  for (const token of evm.genesis.tokens) {
    await evm.give(holder, WELCOME_TOKENS * 10n ** BigInt(token.decimals), token.address);
  }
}

/** The address whose coins, tokens, or transfers a call reads. */
function holderIn(method: string, [first]: readonly unknown[]): string | undefined {
  const { fromAddress, data, input } = Object(first) as Record<string, unknown>;
  const candidate = {
    eth_getBalance: first,
    // Not the recipient: wallets also look up what an order's address has received, and a gift would count as a
    // payment.
    alchemy_getAssetTransfers: fromAddress,
    eth_call: String(data ?? input).replace(BALANCE_OF, "0x"),
  }[method];
  return addressSchema.safeParse(candidate).data;
}

/** Alternates between coins and tokens, and between received and sent transfers. Every amount is different. */
function sendPastTransfers(evm: EvmChain, holder: string, transfers: number) {
  const [token] = evm.genesis.tokens;
  const other = `0x${"5".repeat(40)}`;
  const transfer = (index: number) => {
    const isOut = index % 4 > 1;
    const party = { from: isOut ? holder : undefined };
    const to = isOut ? other : holder;
    // Received amounts are bigger, so that they cover what is sent.
    const amount = BigInt(index + 1) * 10n ** 12n + (isOut ? 0n : 10n ** 15n);
    if (index % 2 === 0 || !token) return { ...party, to, value: amount };
    return { ...party, to: token.address, data: TRANSFER + word(to) + word(amount) };
  };
  return evm.sendManyFromFaucet(Array.from({ length: transfers }, (_, index) => transfer(index)));
}

export function evmNodes({ route, outside, keep, evmChain }: ServiceContext) {
  const settings = keep("evmNodes", () => ({
    welcomeCoins: true,
    listingLag: 0,
  }));
  const losing = keep<Record<string, number>>("evmNodes-losing", () => ({}));
  const createChain = (name: EvmNetworkName, net: "main" | "test") => {
    const evm = evmChain(name, net);
    // Like the public provider, which doesn't list what contracts pay out on BNB Smart Chain, but lists the coins of
    // failed transactions.
    const transfers = createTransferFinder(
      evm,
      name === "bsc" ? ["external", "erc20"] : ["external", "erc20", "internal"],
      { listsFailed: true },
    );
    return { transfers, welcome: oneByOne((holder: string) => giveWelcomeCoins(evm, holder)) };
  };
  const chains = Object.fromEntries(
    chainNames.map((name) => [
      name,
      { main: createChain(name, "main"), test: createChain(name, "test") },
    ]),
  ) as Record<EvmNetworkName, Record<"main" | "test", ReturnType<typeof createChain>>>;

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
      // Without a lag, list everything: the chain's clock may have been moved ahead of the real time.
      return transfers(params, listingLag > 0 ? Date.now() / 1000 - listingLag : undefined);
    }
    if (method === "eth_sendRawTransaction") {
      const signed = (params as Hex[])[0]!;
      return isLost(name, net) ? keccak256(signed) : evm.send(signed);
    }
    if (method === "eth_estimateGas") await assertCovered(evm, (params ?? []) as unknown[]);
    if (name === "vexa" && /^eth_(call|estimateGas)$/.test(method)) {
      // Run the call at the current time. At the time of the last block, rewards wouldn't have grown yet, and locks
      // that have ended would still hold.
      const [call, block = "latest", state = null] = (params ?? []) as unknown[];
      const time = `0x${evm.now().toString(16)}`;
      return evm.read(method, [call, block, state, { time }]);
    }
    if (!isPublic(method)) throw new RpcError(-32601, `The method ${method} is not available.`);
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
        if (!(error instanceof RpcError)) throw error;
        const { code, message, data } = error;
        return { jsonrpc: "2.0", id, error: { code, message, data } };
      }
    };
    route(`POST /net/:network/${name}`, serve);
    // DApps call the nodes too, from another origin.
    outside(`POST /net/:network/${name}`, serve);
  }

  // The layer-2 chain has its own explorer.
  for (const name of chainNames.filter((each) => each !== "vexa")) {
    route(`GET /net/:network/explorers/${name}/tx/:hash`, async ({ params }) => {
      const evm = evmChain(name, params.network === "main" ? "main" : "test");
      const hash = params.hash ?? "";
      return transferPage(hash, await evmFactsOf(evm, hash));
    });
  }

  return {
    /** Sets whether new addresses get coins and tokens, and how long it takes for a transfer to be listed. */
    change: (input: z.input<typeof changeSchema>) =>
      settings.set({ ...settings.value, ...changeSchema.parse(input) }),
    /**
     * Pays from the faucet. Resolves to the transaction's hash: once it's mined, or immediately while blocks are held
     * back.
     */
    pay(input: z.input<typeof paySchema>) {
      const { chain: name, network: net, to, amount, token } = paySchema.parse(input);
      const contract = token && (tokenAddress(name, net, token) ?? addressSchema.parse(token));
      return evmChain(name, net).give(to, BigInt(amount), contract);
    },
    /** Gives an address a history of sent and received transfers, in the chain's coin and its first token. */
    async past(input: z.input<typeof pastSchema>) {
      const { chain: name, network: net, of, transfers } = pastSchema.parse(input);
      const evm = evmChain(name, net);
      if (settings.value.welcomeCoins) await chains[name][net].welcome(of);
      await sendPastTransfers(evm, of, transfers);
    },
    /** If the new balance no longer covers a pending transfer, that transfer fails when it's mined. */
    async setTokenBalance(input: z.input<typeof balanceSchema>) {
      const { chain: name, network: net, of, token, amount } = balanceSchema.parse(input);
      const contract = tokenAddress(name, net, token) ?? addressSchema.parse(token);
      await evmChain(name, net).setTokenBalance(of, contract, BigInt(amount));
    },
    /** While blocks are held back, transactions stay pending until `mine`. Otherwise each is mined immediately. */
    holdBlocks(input: z.input<typeof holdSchema>) {
      const { chain: name, network: net, hold } = holdSchema.parse(input);
      return evmChain(name, net).holdBlocks(hold);
    },
    /** Accepts the next transactions, but never mines them. */
    lose(input: z.input<typeof loseSchema> = {}) {
      const { chain: name, network: net, count } = loseSchema.parse(input);
      losing.set({ ...losing.value, [`${name}-${net}`]: count });
    },
    mine(input: z.input<typeof mineSchema> = {}) {
      const { chain: name, network: net } = mineSchema.parse(input);
      return evmChain(name, net).mine();
    },
    changeFees(input: z.input<typeof feesSchema>) {
      const { chain: name, network: net, baseFee } = feesSchema.parse(input);
      return evmChain(name, net).setBaseFee(BigInt(baseFee));
    },
    /** Moves a chain's clock ahead, for example past the deadline of a signed request. */
    moveClock(input: z.input<typeof clockSchema>) {
      const { chain: name, network: net, seconds } = clockSchema.parse(input);
      evmChain(name, net).moveClock(seconds);
    },
  };
}
