import { type Hex, parseTransaction, type PublicClient } from "viem";
import { wait } from "@/base/async/wait";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import {
  broadcastKeptEvmTransfer,
  type EvmAccess,
  findEvmTransaction,
} from "../../chains/evm/evmBroadcast";
import { getOtherAssetsHistoryRpcUrl } from "../../endpoints/urls";
import { readEVMChainId } from "../../endpoints/chainGuards";
import { createAlchemyPublicClient, createEVMPublicClient } from "../../endpoints/evmClients";
import { type ChainBroadcaster, type Finding, idsOf, type KeptTransfer } from "../keptTransfer";

/**
 * If a transfer's nonce is used but the transfer isn't found, it's looked up again after this long. Several nodes may
 * share one URL, and one of them may report the nonce as used before another one knows the transaction.
 */
const RECHECK_DELAY_MS = 10_000;

/**
 * Some of those nodes lag even further behind. So for this long after a broadcast, the transfer itself may have used its
 * nonce, even if it isn't found.
 */
const MAX_NODE_LAG_MS = 60_000;

/** When each transfer was last broadcast, by its ID. In ms since the app was started. */
const broadcastAt = new Map<string, number>();
/** All other transfers are from before a restart, and may have been broadcast right before it. */
const loadedAt = performance.now();

const findAmong = async (client: PublicClient, ids: readonly string[]): Promise<Finding> => {
  for (const id of ids) {
    const transaction = await findEvmTransaction(client, id);
    if (!transaction) continue;
    if (transaction.blockNumber === null) return { state: "known", id, isInBlock: false };
    const { status } = await client.getTransactionReceipt({ hash: id as `0x${string}` });
    return status === "success"
      ? { state: "known", id, isInBlock: true }
      : { state: "failedInBlock", id };
  }
  return { state: "notFound" };
};

/** `getAccess` returns the clients that reach the chain. Vexa and WalletConnect have their own. */
export function createEvmBroadcaster(
  getAccess: (networkMode: NetworkMode, network: string) => EvmAccess,
  pause: (ms: number) => Promise<void> = wait,
): ChainBroadcaster {
  const accessTo = ({ sender }: KeptTransfer) => getAccess(sender.networkMode, sender.network);
  return {
    expires: false,
    blocksNext: false,
    broadcast(transfer) {
      broadcastAt.set(transfer.id, performance.now());
      return broadcastKeptEvmTransfer(accessTo(transfer), transfer);
    },
    async checkStatus(transfer) {
      const { client, history, readChainId } = accessTo(transfer);
      const ids = idsOf(transfer);
      const { nonce = parseTransaction(transfer.bytes as Hex).nonce ?? 0 } = transfer;
      const countOf = (blockTag: "latest" | "pending") =>
        client.getTransactionCount({ address: transfer.sender.address as `0x${string}`, blockTag });
      const findTransfer = async () => {
        const finding = await findAmong(client, ids);
        return finding.state === "notFound" && history ? findAmong(history, ids) : finding;
      };

      await readChainId();
      // Read the nonce before looking for the transaction. In the opposite order, the transfer could be mined in
      // between, and would count as dead.
      const isNonceUsed = (await countOf("latest")) > nonce;
      if (!isNonceUsed) {
        const finding = await findAmong(client, ids);
        if (finding.state !== "notFound") return finding;
        return { state: "notFound", isContested: (await countOf("pending")) > nonce };
      }
      const finding = await findTransfer();
      if (finding.state !== "notFound") return finding;
      await pause(RECHECK_DELAY_MS);
      const again = await findTransfer();
      if (again.state !== "notFound") return again;
      return performance.now() - (broadcastAt.get(transfer.id) ?? loadedAt) < MAX_NODE_LAG_MS
        ? { state: "notFound", isContested: true }
        : { state: "dead", reason: "nonceConflict" };
    },
  };
}

export const evmBroadcaster = createEvmBroadcaster((networkMode, name) => {
  const network = name as OtherAssetsNetwork;
  const client = createEVMPublicClient(networkMode, network);
  return {
    client,
    history: getOtherAssetsHistoryRpcUrl(networkMode, network)
      ? createAlchemyPublicClient(networkMode, network)
      : undefined,
    readChainId: () => readEVMChainId(networkMode, network, client),
  };
});
