import { checkedEvmAddress } from "@/base/addresses/evmAddress";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { type EvmTransferCategory, getAlchemyAssetTransferPage } from "../../chains/evm/evmHistory";
import {
  getEvmTransactionOutcome,
  waitForEvmTransactionOutcome,
} from "../../chains/evm/evmOutcome";
import { getEVMTransactionReceipt } from "../../chains/evm/evmReads";
import {
  EVM_TRANSACTION_RECEIPT_RECHECK_INTERVAL_MS,
  TRANSACTION_RECEIPT_POLL_INTERVAL_MS,
} from "../../chains/outcomes";
import { PAGE_SIZE } from "../cachedHistory";
import type { HistoryAdapter, HistoryTarget } from "../historyAdapter";
import { type EvmRequest, loadNewestEvmHistory, loadOlderEvmHistory } from "./evmPaging";

const CATEGORIES: Record<HistoryTarget["scope"], EvmTransferCategory[]> = {
  network: ["external", "internal", "erc20"],
  coin: ["external", "internal"],
  token: ["erc20"],
};

const NEWEST_TRANSFERS = 100;

const hex = (block: number) => `0x${block.toString(16)}`;

const createPageFetcher =
  ({ networkMode, network, address, scope, contractAddress }: HistoryTarget) =>
  ({ fromBlock, toBlock, step }: EvmRequest) => {
    const { pageKey, skipFrom, skipTo } = step.mode === "page" ? step : {};
    return getAlchemyAssetTransferPage(networkMode, {
      network,
      address: checkedEvmAddress(address),
      fromBlock: hex(fromBlock),
      toBlock: toBlock === undefined ? "latest" : hex(toBlock),
      category: CATEGORIES[scope],
      contractAddresses: contractAddress ? [contractAddress] : undefined,
      order: "desc",
      maxCount: PAGE_SIZE,
      pageKey,
      skipFrom,
      skipTo,
    });
  };

export const evmAdapter = (chain: OtherAssetsNetwork): HistoryAdapter => ({
  loadNewest: (target) => loadNewestEvmHistory(target, createPageFetcher(target)),
  loadOlder: (target) => loadOlderEvmHistory(target, createPageFetcher(target)),

  async readTransfers({ networkMode, address, transferType, contractAddress }) {
    const { transfers } = await getAlchemyAssetTransferPage(networkMode, {
      network: chain,
      address: checkedEvmAddress(address),
      fromBlock: hex(0),
      category: CATEGORIES[contractAddress ? "token" : "coin"],
      contractAddresses: contractAddress ? [contractAddress] : undefined,
      maxCount: NEWEST_TRANSFERS,
      skipFrom: transferType === "receive",
      skipTo: transferType === "send",
    });
    return transfers;
  },

  async readReceipt(networkMode, hash) {
    const receipt = await getEVMTransactionReceipt(networkMode, { network: chain, hash });
    const { status, gasUsed, effectiveGasPrice } = receipt;
    return { status, fee: gasUsed * effectiveGasPrice };
  },

  async readOutcome({ networkMode, network, txHash }, last) {
    if (last?.status === "confirmed" || last?.status === "reverted") return last;
    if (last?.status === "unknown") {
      return getEvmTransactionOutcome(networkMode, network, last.txHash);
    }
    return waitForEvmTransactionOutcome(networkMode, network, txHash).catch(() => ({
      status: "unknown",
      txHash,
      rpcUnavailable: true,
    }));
  },
  recheckDelays: {
    pending: TRANSACTION_RECEIPT_POLL_INTERVAL_MS,
    unknown: EVM_TRANSACTION_RECEIPT_RECHECK_INTERVAL_MS,
  },
});
