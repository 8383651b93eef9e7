// One EVM chain. Its node starts with the first call and saves nothing: whatever changed the chain is in a journal, and
// is repeated after a restart, in the same order and with the same times.
import { RpcError } from "../jsonRpc";
import { oneByOne } from "../oneByOne";
import type { State } from "../state";
import type { Weather } from "../weather";
import { type Anvil, type NodeResponse, startAnvil } from "./anvil";
import {
  balanceSlot,
  baseFeeOf,
  FAUCET,
  GAS_PRICE,
  type Genesis,
  MAX_GAS_PRICE,
  word,
} from "./genesis";

type Sending = { method: string; params: unknown[] };
/**
 * An entry of the journal: a transaction, a block, or both, or a change of the clock. `at` is in seconds, and `ahead`
 * is how far the clock has been moved in total.
 */
type Change = {
  at: number;
  sending?: Sending;
  mine: boolean;
  ahead?: number;
  /** The block's base fee. If it's missing, as in older journals, the previous block's applies. */
  baseFee?: string;
  /**
   * An empty block, only made because a caller wanted a recent one. If another one follows directly, it replaces this
   * one.
   */
  isIdle?: boolean;
};

const resultOf = ({ result, error }: NodeResponse): unknown => {
  if (error) throw new RpcError(error.code, error.message, error.data);
  return result;
};

/** The function selector of a token's `transfer`. */
export const TRANSFER = "0xa9059cbb";
/** This many transfers fit within one block's gas limit. */
const MAX_IN_BLOCK = 100;
/** In seconds. */
const BLOCK_TIME = 5;

const hex = (value: bigint | number) => `0x${value.toString(16)}`;

export function createEvmChain(
  name: string,
  genesis: Genesis,
  journal: State["journal"],
  weather: Weather,
) {
  let changes: Change[] = [];
  let running: Promise<Anvil> | undefined;
  let isHeld = false;
  let isOver = false;
  /** In seconds: how far the chain's clock is ahead of this machine's, and the time of the newest block. */
  let ahead = 0;
  let newestAt = 0;
  let newestBaseFee = "";
  /** The latest time that was reported to anyone. A machine's clock is sometimes set back; a chain's never is. */
  let lastReportedTime = 0;
  const reads = new Set<Promise<unknown>>();
  let replacing: Promise<unknown> = Promise.resolve();

  const now = () => {
    lastReportedTime = Math.max(lastReportedTime, newestAt, Math.floor(Date.now() / 1000) + ahead);
    return lastReportedTime;
  };

  async function apply(node: Anvil, { at, sending, mine, baseFee }: Change): Promise<unknown> {
    if (baseFee !== undefined) await node.setBaseFee(baseFee);
    const result = sending && resultOf(await node.ask(sending.method, sending.params));
    if (mine) await node.mine(at);
    return result;
  }

  async function start(): Promise<Anvil> {
    const node = await startAnvil(genesis);
    try {
      await genesis.deploy?.(node);
      for (const change of changes) await apply(node, change);
      return node;
    } catch (error) {
      // The next call starts another node, so this one must not be left running.
      node.stop();
      throw error;
    }
  }

  const node = (): Promise<Anvil> => {
    // A call that's still being handled at the end would start a node that no one stops, and that keeps this process
    // running.
    if (isOver) return Promise.reject(new Error("The local network was stopped or reset."));
    if (!running) {
      const starting = start();
      running = starting;
      starting.catch(() => {
        if (running === starting) running = undefined;
      });
    }
    return running;
  };

  const write = journal<Change>(`evm-${name}`, {
    empty: () => {
      changes = [];
      ahead = 0;
      newestAt = 0;
      newestBaseFee = baseFeeOf(genesis);
    },
    take: (change) => {
      if (change.isIdle && changes.at(-1)?.isIdle) changes.pop();
      changes.push(change);
      if (change.ahead !== undefined) ahead = change.ahead;
      if (change.mine) newestAt = change.at;
      if (change.baseFee !== undefined) newestBaseFee = change.baseFee;
    },
  });

  const nextBaseFee = () =>
    hex(weather.baseFee(name, BigInt(newestBaseFee), BigInt(baseFeeOf(genesis))));

  async function make(
    sending?: Sending,
    { isIdle, baseFee = nextBaseFee() }: Pick<Change, "isIdle" | "baseFee"> = {},
  ): Promise<unknown> {
    const ready = await node();
    const mine = !sending || !isHeld;
    const next = { at: now(), sending, mine, isIdle, baseFee: mine ? baseFee : undefined };
    // Idle blocks replace each other, since repeating hours of them would slow down every restart.
    const result =
      isIdle && changes.at(-1)?.isIdle
        ? await replaceNewest(ready, next)
        : await apply(ready, next);
    write(next);
    return result;
  }

  /**
   * Reads and the replacement wait for each other. A read in between would find an older chain, or a block that's gone.
   */
  function replaceNewest(ready: Anvil, next: Change): Promise<unknown> {
    const run = Promise.allSettled(reads).then(async () => {
      await ready.dropBlock();
      return apply(ready, next);
    });
    replacing = run.catch(() => undefined);
    return run;
  }
  /** Makes one change at a time, since each block is given its own time. */
  const inTurn = oneByOne((task: () => Promise<unknown>) => task());
  const change = (sending?: Sending) => inTurn(() => make(sending));

  const read = async (method: string, params: unknown): Promise<unknown> => {
    const ready = await node();
    await replacing;
    const answer = ready.ask(method, params);
    reads.add(answer);
    const result = resultOf(await answer.finally(() => reads.delete(answer)));
    if (method === "eth_gasPrice") weather.recordPrice(name, BigInt(result as string));
    return result;
  };

  /**
   * Sends a transaction from the faucet's account, which all services use. The nonce is set here, so that the
   * transactions are the same after a restart.
   */
  const sendFromFaucet = oneByOne(async (call: { to: string; value?: bigint; data?: string }) => {
    const nonce = await read("eth_getTransactionCount", [FAUCET, "pending"]);
    const value = `0x${(call.value ?? 0n).toString(16)}`;
    const fees = {
      maxFeePerGas: MAX_GAS_PRICE,
      maxPriorityFeePerGas: GAS_PRICE,
      gas: "0x7a120",
    };
    const params = [{ from: FAUCET, nonce, ...fees, ...call, value }];
    return (await change({ method: "eth_sendTransaction", params })) as string;
  });

  /** Each call is sent from its `from` or from the faucet. Many share a block. */
  const sendManyFromFaucet = oneByOne(
    async (calls: readonly { from?: string; to: string; value?: bigint; data?: string }[]) => {
      const wasHeld = isHeld;
      isHeld = true;
      try {
        const nonces = new Map<string, number>();
        for (const [index, { from = FAUCET, to, value = 0n, data }] of calls.entries()) {
          if (!nonces.has(from)) {
            await change({ method: "anvil_impersonateAccount", params: [from] });
            const next = await read("eth_getTransactionCount", [from, "pending"]);
            nonces.set(from, Number(next));
          }
          const nonce = nonces.get(from) ?? 0;
          nonces.set(from, nonce + 1);
          const gas = data ? "0x186a0" : "0x5208";
          const fees = { gas, maxFeePerGas: MAX_GAS_PRICE, maxPriorityFeePerGas: "0x0" };
          const params = [{ from, to, data, ...fees, nonce: hex(nonce), value: hex(value) }];
          await change({ method: "eth_sendTransaction", params });
          if ((index + 1) % MAX_IN_BLOCK === 0) await change();
        }
        if (!wasHeld) await change();
      } finally {
        isHeld = wasHeld;
      }
    },
  );

  return {
    genesis,
    /** Grows with every change to the chain, except when one idle block replaces another. */
    length: () => changes.length,
    read,
    /**
     * The lowest gas price that a service accepts, in wei: the node's, or in weather, a lower one that was quoted
     * recently.
     */
    minGasPrice: async () =>
      weather.lowest(name, BigInt((await read("eth_gasPrice", [])) as string)),
    /** Sends a signed transaction. Once this resolves, it's in a block, unless blocks are held back. */
    send: (signed: unknown) => change({ method: "eth_sendRawTransaction", params: [signed] }),
    /** While blocks are held back, transactions wait until `mine` is called. */
    holdBlocks: (hold: boolean) => {
      isHeld = hold;
    },
    mine: () => change(),
    /** In wei per gas. Applies from the next block, which is made immediately, until the weather changes it. */
    setBaseFee: (price: bigint) => inTurn(() => make(undefined, { baseFee: hex(price) })),
    /** In seconds. Deadlines are compared with it. */
    now,
    moveClock: (seconds: number) => write({ at: newestAt, mine: false, ahead: ahead + seconds }),
    /** Public chains make blocks all the time. This one doesn't, so call this before you need a recent block. */
    refresh: async () => {
      await inTurn(async () => {
        if (!isHeld && now() - newestAt >= BLOCK_TIME) await make(undefined, { isIdle: true });
      });
    },
    /** Resolves to the transaction's hash. Its receipt says whether it succeeded. */
    sendFromFaucet,
    give: (to: string, amount: bigint, token?: string): Promise<string> =>
      sendFromFaucet(
        token ? { to: token, data: TRANSFER + word(to) + word(amount) } : { to, value: amount },
      ),
    sendManyFromFaucet,
    /** This can make the holder's waiting transactions fail. */
    setTokenBalance: (holder: string, token: string, amount: bigint) =>
      change({
        method: "anvil_setStorageAt",
        params: [token, balanceSlot(holder), `0x${word(amount)}`],
      }),
    end: () => {
      isOver = true;
      running?.then((node) => node.stop()).catch(() => undefined);
    },
  };
}

export type EvmChain = ReturnType<typeof createEvmChain>;
