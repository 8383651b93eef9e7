// The relay between KELV on the main chain and wrapped KELV on the layer-2 chain. It relies only on what the two chains
// show: payments to the treasury, and orders with their deposits. Nothing is paid twice, since the bridge's contract
// knows which payments it has minted for, and the memo of each payout names its order.
import { z } from "zod";
import { contractCall } from "../evm/contractCall";
import { VEXA_CONTRACTS } from "../evm/vexaContracts";
import { ownerAt } from "../mainChain/schemas";
import type { Ledger, Transaction } from "../mainChain/ledger";
import { KELV } from "../mainChain/tokens";
import type { Network } from "../mainOrTest";
import { createJobRunner } from "../relays/jobs";
import type { ServiceContext } from "../service";
import { currentContractReaderOf } from "../vexa/contractReader";

type BridgeState = {
  isHeld: boolean;
  /** The transaction IDs of all payments to the treasury that were already handled. */
  paid: string[];
  /**
   * For each network: the number of known orders, the IDs of the unfinished ones, and how far the layer-2 chain has
   * been read.
   */
  orders: Record<Network, { known: number; open: number[]; readTo: number }>;
};

const { BRIDGE } = VEXA_CONTRACTS;
/** KELV has 7 decimals, wrapped KELV has 18. */
const TO_WRAPPED = 10n ** 11n;
const STEP_MS = 1000;
const PENDING = 0;
const BURNING = 6;
const RELEASED = 7;

const depositSchema = z.object({
  from: z.string(),
  recipient: z.string().regex(/^0x[0-9a-f]{40}$/i),
});

const networkSchema = z.enum(["main", "test"]).default("main");
const holdSchema = z.strictObject({ hold: z.boolean() });
const terminateSchema = z.strictObject({ network: networkSchema, id: z.int().positive() });

/** The JSON comes after a header of 8 bytes. */
function depositIn(memo = ""): z.output<typeof depositSchema> | undefined {
  const bytes = Buffer.from(memo, /^([0-9a-f]{2})+$/i.test(memo) ? "hex" : "base64");
  try {
    return depositSchema.parse(JSON.parse(bytes.subarray(8).toString("utf8")));
  } catch {
    return undefined;
  }
}

const isFrom = (ledger: Ledger, address: string, { from }: Transaction) => {
  try {
    return ownerAt(ledger, address) === from;
  } catch {
    return false;
  }
};

export function bridgeRelay(context: ServiceContext) {
  const { keep, mainChain, evmChain } = context;
  const none = () => ({ known: 0, open: [], readTo: 0 });
  const state = keep<BridgeState>("bridgeRelay", () => ({
    isHeld: false,
    paid: [],
    orders: { main: none(), test: none() },
  }));

  const callBridge = async (net: Network, signature: string, ...args: unknown[]) => {
    const { data } = await contractCall(`function ${signature}`, args);
    return evmChain("vexa", net).sendFromFaucet({ to: BRIDGE, data });
  };

  async function mintForPayments(net: Network) {
    const ledger = mainChain(net);
    const treasury = ledger.serviceAddress("bridge");
    for (const tx of ledger.historyOf(treasury)) {
      const { txid, height, outputs } = tx;
      if (height === undefined || tx.from === treasury || state.value.paid.includes(txid)) continue;
      const mine = outputs.filter(({ owner, asset }) => owner === treasury && asset === KELV);
      const amount = mine.reduce((sum, coin) => sum + coin.amount, 0n);
      const order = depositIn(tx.memo);
      if (order && amount > 0n && isFrom(ledger, order.from, tx)) {
        const signature = "mint(bytes32 txId, address recipient, uint256 amount)";
        await callBridge(net, signature, bytes32(txid), order.recipient, amount * TO_WRAPPED);
      }
      state.set({ ...state.value, paid: [...state.value.paid, txid] });
    }
  }

  /** Pays out an order, unless that was already done. Returns the ID of the payout's transaction either way. */
  function payOut(net: Network, id: number, to: string, amount: bigint): string {
    const ledger = mainChain(net);
    const treasury = ledger.serviceAddress("bridge");
    const memo = Buffer.from(`Bridge order ${id}`).toString("hex");
    const made = ledger.historyOf(treasury).find((tx) => tx.from === treasury && tx.memo === memo);
    if (made) return made.txid;
    const outputs = [{ to: ownerAt(ledger, to), asset: KELV, amount: String(amount / TO_WRAPPED) }];
    return ledger.issue({ kind: "transfer", nonce: "", from: treasury, memo, outputs }).txid;
  }

  /** Takes an order one step further. Resolves to whether it may need another step. */
  async function advanceOrder(net: Network, id: number): Promise<boolean> {
    const read = currentContractReaderOf(evmChain("vexa", net));
    const order = await read<readonly unknown[]>(
      BRIDGE,
      "function getOrder(uint256) view returns (uint256,uint8,address,address,address,uint256,string,uint8,bytes32,bytes32,bytes32,uint64,bool)",
      BigInt(id),
    );
    const [amount, to, status] = [order[5] as bigint, order[6] as string, Number(order[7])];
    if (status === PENDING) {
      const due = "function isDue(uint256) view returns (bool)";
      if (await read<boolean>(BRIDGE, due, BigInt(id)))
        await callBridge(net, "burn(uint256)", BigInt(id));
      return true;
    }
    if (status === BURNING) {
      let txid = "";
      try {
        txid = payOut(net, id, to, amount);
      } catch (error) {
        console.error(`[local network] Order ${id} of the bridge can't be paid out:`, error);
        return false;
      }
      await callBridge(net, "release(uint256, bytes32)", BigInt(id), bytes32(txid));
      return true;
    }
    if (status === RELEASED) await callBridge(net, "complete(uint256)", BigInt(id));
    return false;
  }

  async function advanceOrders(net: Network) {
    const chain = evmChain("vexa", net);
    const { readTo } = state.value.orders[net];
    // Reading the contract would start the chain's node, which takes a second, so check first whether anything
    // happened.
    const length = chain.length();
    if (length === readTo) return;
    const count = Number(
      await currentContractReaderOf(chain)<bigint>(
        BRIDGE,
        "function count() view returns (uint256)",
      ),
    );
    const { known, open } = state.value.orders[net];
    const fresh = Array.from({ length: count - known }, (_, index) => known + index + 1);
    const left: number[] = [];
    for (const id of [...open, ...fresh]) if (await advanceOrder(net, id)) left.push(id);
    const orders = { ...state.value.orders, [net]: { known: count, open: left, readTo: length } };
    state.set({ ...state.value, orders });
  }

  const startJob = createJobRunner(
    context,
    () => STEP_MS,
    async (net) => {
      if (!state.value.isHeld) {
        await mintForPayments(net as Network);
        await advanceOrders(net as Network);
      }
      return true;
    },
  );
  startJob("main");
  startJob("test");

  return {
    /** While held, the relay mints, burns, and pays nothing. */
    hold: (input: z.input<typeof holdSchema>) =>
      state.set({ ...state.value, isHeld: holdSchema.parse(input).hold }),
    /** Ends a pending order and returns its deposit, if there is one. */
    async terminate(input: z.input<typeof terminateSchema>) {
      const { network, id } = terminateSchema.parse(input);
      await callBridge(network, "terminate(uint256)", BigInt(id));
    },
  };
}

const bytes32 = (txid: string) => `0x${txid.replace(/^0x/, "").slice(0, 64).padStart(64, "0")}`;
