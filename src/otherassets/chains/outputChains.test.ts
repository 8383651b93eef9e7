// Bitcoin and Zcash from end to end, against the ledgers of the local network: they check signatures, spent
// outputs and fees as the real nodes do.
import { hexToBytes } from "@noble/hashes/utils.js";
import { getAddress } from "@scure/btc-signer";
import { type LocalNetwork, startLocalNetwork } from "../../../localnet/network";
import { secp256k1 } from "@noble/curves/secp256k1.js";
import { readServerConfig } from "@/app/base/config/serverConfig";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { zcashP2pkhAddress } from "../addresses/zcashAddress";
import { getBitcoinNativeBalance } from "./bitcoin/bitcoinApi";
import {
  broadcastCachedBitcoinTransfer,
  isBitcoinTransferSettled,
} from "./bitcoin/bitcoinBroadcast";
import { assessBitcoinTransfer } from "./bitcoin/bitcoinCoins";
import {
  getBitcoinTransactionOutcome,
  getBitcoinTransactionReceipt,
  getBitcoinTransactions,
} from "./bitcoin/bitcoinHistory";
import { buildAndSignBitcoinTransfer } from "./bitcoin/bitcoinTransaction";
import type { CoinSelectionResult, SelectedCoins } from "./coinSelection";
import type { KeptOutputTransfer } from "./outputBroadcast";
import { getZcashChainState, getZcashNativeBalance } from "./zcash/zcashApi";
import { broadcastCachedZcashTransfer, isZcashTransferSettled } from "./zcash/zcashBroadcast";
import { assessZcashTransfer } from "./zcash/zcashCoins";
import {
  getZcashTransactionOutcome,
  getZcashTransactionReceipt,
  getZcashTransactions,
  resetZcashHistoryCache,
} from "./zcash/zcashHistory";
import { buildAndSignZcashTransfer } from "./zcash/zcashTransaction";

const MODE = "MAIN_NET";
const KEY = "4f".repeat(32);
const OTHER_KEY = "2a".repeat(32);

let network: LocalNetwork;

beforeEach(async () => {
  network = await startLocalNetwork();
  const answer = await fetch(`${network.origin}/net/app-data/ads/data.json`);
  useServerConfigStore.getState().setServerConfig(readServerConfig(await answer.json())!);
  resetZcashHistoryCache();
});
afterEach(() => network.close());

const selected = (result: CoinSelectionResult): SelectedCoins => {
  if (!result.ok) throw new Error(result.reason);
  return result;
};

const zcashOf = (key: string) =>
  zcashP2pkhAddress(secp256k1.getPublicKey(hexToBytes(key), true), "mainnet");

type Kept = KeptOutputTransfer & { expiryHeight: number };

/** Both chains behind one face, so that each story is told once. */
const CHAINS = {
  bitcoin: {
    mine: getAddress("wpkh", hexToBytes(KEY)),
    other: getAddress("wpkh", hexToBytes(OTHER_KEY)),
    balance: getBitcoinNativeBalance,
    outcome: getBitcoinTransactionOutcome,
    receipt: getBitcoinTransactionReceipt,
    history: getBitcoinTransactions,
    settled: isBitcoinTransferSettled,
    broadcast: (mode: string, kept: Kept) => broadcastCachedBitcoinTransfer(mode, kept),
    postPath: "/bitcoin/tx",
    async sign(from: string, to: string, amount: bigint): Promise<Kept> {
      const selection = selected((await assessBitcoinTransfer(MODE, { from, to, amount })).result);
      const signed = buildAndSignBitcoinTransfer({ net: "mainnet", from, to, selection }, KEY);
      return { ...signed, mayBeInFlight: false, expiryHeight: 0 };
    },
  },
  zcash: {
    mine: zcashOf(KEY),
    other: zcashOf(OTHER_KEY),
    balance: getZcashNativeBalance,
    outcome: getZcashTransactionOutcome,
    receipt: getZcashTransactionReceipt,
    history: async (mode: string, address: string) => {
      resetZcashHistoryCache();
      return getZcashTransactions(mode, address);
    },
    settled: isZcashTransferSettled,
    broadcast: broadcastCachedZcashTransfer,
    postPath: "/zcash/api/v2/sendtx",
    async sign(from: string, to: string, amount: bigint): Promise<Kept> {
      const selection = selected((await assessZcashTransfer(MODE, { from, to, amount })).result);
      const chain = await getZcashChainState(MODE);
      const transfer = { net: "mainnet", from, to, selection, ...chain } as const;
      return { ...buildAndSignZcashTransfer(transfer, KEY), mayBeInFlight: false };
    },
  },
};

describe.each(["bitcoin", "zcash"] as const)("on %s", (name) => {
  const chain = CHAINS[name];
  const { mine, other } = chain;

  beforeEach(() => {
    const commands = network.control[name];
    commands.change({ welcomeCoins: false, blockSeconds: 3600 });
    commands.pay({ to: mine, amount: "300000" });
  });

  test("a transfer whose answer is lost is paid once, and tells its whole story", async () => {
    expect(await chain.balance(MODE, mine)).toEqual({
      address: mine,
      balance: 300000n,
      decimals: 8,
    });
    const kept = await chain.sign(mine, other, 100000n);

    network.control.next({ path: chain.postPath, drop: true });
    await expect(chain.broadcast(MODE, kept)).rejects.toMatchObject({
      reason: "transient",
      dropSignedTransaction: false,
    });
    expect(kept.mayBeInFlight).toBe(true);
    expect(await chain.broadcast(MODE, kept)).toBe(kept.txid);
    expect(network.control.calls({ method: "POST", path: chain.postPath })).toHaveLength(1);

    expect(await chain.outcome(MODE, kept.txid, Date.now())).toMatchObject({ status: "pending" });
    network.control[name].mine({ blocks: 2 });
    const { fee, ...outcome } = await chain.outcome(MODE, kept.txid, Date.now());
    expect(outcome).toEqual({ status: "confirmed", txHash: kept.txid });
    expect(await chain.receipt(MODE, kept.txid)).toMatchObject({
      status: "success",
      fee: BigInt(fee!),
      confirmations: 2,
    });
    expect((await chain.balance(MODE, mine)).balance).toBe(200000n - BigInt(fee!));
    expect((await chain.balance(MODE, other)).balance).toBe(100000n);
    const { txs } = await chain.history(MODE, mine);
    expect(txs).toMatchObject([
      { txId: kept.txid, transferType: "send", from: mine, to: other, value: "100000" },
      { transferType: "receive", to: mine, value: "300000", status: "SUCCESS" },
    ]);
  });
});
