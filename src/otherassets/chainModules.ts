// What differs between the six chains. Shared code requests only the part it needs, and that part's code is loaded on
// first use.
import { type EvmNetwork, isEvmNetwork, type OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { ChainBalances } from "./chains/records";
import type { HistoryAdapter } from "./history/historyAdapter";
import type { ChainBroadcaster } from "./kept/keptTransfer";
import type { TransferAdapter } from "./transfers/plannedTransfer";

type ChainModule = {
  balance(): Promise<ChainBalances>;
  /** For signing a transfer: its fee, the maximum amount, and the signature. */
  transfers(): Promise<TransferAdapter>;
  /** For a transfer that's already signed: sends it and checks its status. */
  broadcaster(): Promise<ChainBroadcaster>;
  history(): Promise<HistoryAdapter>;
};

const evm = (network: EvmNetwork): ChainModule => ({
  balance: async () => {
    const { getEVMCoinBalance, getERC20TokenBalance } = await import("./chains/evm/evmReads");
    return {
      readCoin: (networkMode, address) => getEVMCoinBalance(networkMode, network, address),
      readToken: (networkMode, address, contractAddress) =>
        getERC20TokenBalance(networkMode, network, address, contractAddress),
    };
  },
  transfers: async () => (await import("./transfers/evmTransferAdapter")).evmTransferAdapter,
  broadcaster: async () => (await import("./kept/broadcasters/evmBroadcaster")).evmBroadcaster,
  history: async () => (await import("./history/evm/evmAdapter")).evmAdapter(network),
});

const OTHERS: Record<Exclude<OtherAssetsNetwork, EvmNetwork>, ChainModule> = {
  tron: {
    balance: async () => {
      const { getTrxBalance, getTRC20TokenBalance } = await import("./chains/tron/tronReads");
      return { readCoin: getTrxBalance, readToken: getTRC20TokenBalance };
    },
    transfers: async () => (await import("./transfers/tronTransferAdapter")).tronTransferAdapter,
    broadcaster: async () => (await import("./kept/broadcasters/tronBroadcaster")).tronBroadcaster,
    history: async () => (await import("./history/tron/tronAdapter")).tronAdapter,
  },
  solana: {
    balance: async () => ({
      readCoin: (await import("./chains/solana/solanaReads")).getSolanaNativeBalance,
    }),
    transfers: async () =>
      (await import("./transfers/solanaTransferAdapter")).solanaTransferAdapter,
    broadcaster: async () =>
      (await import("./kept/broadcasters/solanaBroadcaster")).solanaBroadcaster,
    history: async () => (await import("./history/solanaAdapter")).solanaAdapter,
  },
  bitcoin: {
    balance: async () => ({
      readCoin: (await import("./chains/bitcoin/bitcoinApi")).getBitcoinNativeBalance,
    }),
    transfers: async () =>
      (await import("./transfers/bitcoinTransferAdapter")).bitcoinTransferAdapter,
    broadcaster: async () =>
      (await import("./kept/broadcasters/bitcoinBroadcaster")).bitcoinBroadcaster,
    history: async () => (await import("./history/utxo/bitcoinAdapter")).bitcoinAdapter,
  },
  zcash: {
    balance: async () => ({
      readCoin: (await import("./chains/zcash/zcashApi")).getZcashNativeBalance,
    }),
    transfers: async () => (await import("./transfers/zcashTransferAdapter")).zcashTransferAdapter,
    broadcaster: async () =>
      (await import("./kept/broadcasters/zcashBroadcaster")).zcashBroadcaster,
    history: async () => (await import("./history/utxo/zcashAdapter")).zcashAdapter,
  },
};

/** Throws unless the network is one of the six chains. Vexa isn't, since its client comes from the layer-2 wallet. */
export function chainModuleOf(network: string): ChainModule {
  if (isEvmNetwork(network)) return evm(network);
  if (!Object.hasOwn(OTHERS, network)) throw new Error("UNSUPPORTED_CHAIN");
  return OTHERS[network as keyof typeof OTHERS];
}
