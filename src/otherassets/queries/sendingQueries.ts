// Payments on other chains, for any screen. Each is saved as a kept transfer or a relay request, so that it's never
// made twice.
import { useMutation } from "@tanstack/react-query";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import type * as TronTransfers from "../chains/tron/tronTransfers";
import type { SignedTransfer } from "../kept/keptTransfer";
import {
  runTransfer,
  type SentTransfer,
  type SigningTerms,
  type TransferOutcome,
  type TransferRun,
} from "../kept/runTransfer";

/** Thrown unless a payment was sent. If the outcome's `kind` is "unknown", the payment may still go through. */
class TransferNotSentError extends Error {
  override readonly name = "TransferNotSentError";

  constructor(readonly outcome: Exclude<TransferOutcome, { kind: "sent" }>) {
    super(`Transfer outcome: ${outcome.kind}`, { cause: outcome.error });
  }
}

/** Rejects with a `TransferNotSentError` unless the payment was sent. */
async function sendKept(run: TransferRun): Promise<SentTransfer> {
  const outcome = await runTransfer(run);
  if (outcome.kind !== "sent") throw new TransferNotSentError(outcome);
  return outcome;
}

type KeptSendParams<Variables> = Pick<
  TransferRun,
  "address" | "key" | "isOrder" | "data" | "check" | "onPaid"
> & {
  /** Only needed for signing. A kept transfer can be sent again without them. */
  variables?: Variables | ((terms: SigningTerms) => Promise<Variables>);
};

const signerOf = <Variables>(
  { variables }: KeptSendParams<Variables>,
  sign: (variables: Variables, terms: SigningTerms) => Promise<SignedTransfer>,
): TransferRun["sign"] =>
  variables &&
  (async (terms) =>
    sign(
      typeof variables === "function"
        ? await (variables as (terms: SigningTerms) => Promise<Variables>)(terms)
        : variables,
      terms,
    ));

type Erc20Variables = {
  privateKey: string;
  to: string;
  amount: bigint;
  /** Without the reserve that `bufferEvmGas` adds. */
  estimatedGas: bigint;
  contractAddress: string;
  nonce?: number;
  maxFeePerGas?: bigint;
  maxPriorityFeePerGas?: bigint;
};

export function useSendErc20Transaction() {
  const networkMode = useCurrentAccountNetworkMode();
  return useMutation({
    mutationFn: async (send: KeptSendParams<Erc20Variables> & { network: OtherAssetsNetwork }) => {
      const { network, address } = send;
      const { getEVMGasPrice, getEVMPendingNonce } = await import("../chains/evm/evmReads");
      const { signErc20Transfer } = await import("../chains/evm/evmTransfers");
      const { bufferEvmGas } = await import("../chains/evm/evmFees");
      const sign = signerOf(send, async (variables, terms) => {
        const quote = await getEVMGasPrice(networkMode, network);
        const {
          maxFeePerGas = quote.maxFeePerGas,
          maxPriorityFeePerGas = quote.maxPriorityFeePerGas,
        } = variables;
        const nonce =
          terms.nonce ??
          variables.nonce ??
          (await getEVMPendingNonce(networkMode, { network, address }));
        const fees = { maxFeePerGas, maxPriorityFeePerGas, nonce };
        const transfer = { ...variables, ...fees, network };
        const { hash, serialized } = await signErc20Transfer(networkMode, transfer);
        const fee = String(maxFeePerGas * bufferEvmGas(variables.estimatedGas));
        return { id: hash, bytes: serialized, fee, nonce };
      });
      const sent = await sendKept({ ...send, networkMode, sign });
      return { ...sent, hash: sent.id };
    },
  });
}

type TronVariables = {
  /** Unsigned. */
  tx: Parameters<typeof TronTransfers.signTronTransaction>[1];
  privateKey: string;
  /** In sun. */
  fee?: bigint;
};

/** Sends TRX or a token. */
export function usePostTrxTransaction() {
  const networkMode = useCurrentAccountNetworkMode();
  return useMutation({
    mutationFn: async (send: KeptSendParams<TronVariables>) => {
      const { signTronTransaction } = await import("../chains/tron/tronTransfers");
      const sign = signerOf(send, async ({ tx, privateKey, fee = 0n }) => {
        const signed = await signTronTransaction(networkMode, tx, privateKey);
        return {
          id: signed.txID,
          bytes: JSON.stringify(signed),
          fee: String(fee),
          expiration: signed.raw_data.expiration,
        };
      });
      const sent = await sendKept({ ...send, network: "tron", networkMode, sign });
      return { ...sent, result: true, txid: sent.id };
    },
  });
}

export const usePostTrc20Transaction = usePostTrxTransaction;

type GaslessVariables = {
  network: OtherAssetsNetwork;
  privateKey: string;
  account: string;
  relayContractAddress: string;
  to: string;
  /** What the recipient gets, plus the relay's fee. */
  amount: bigint;
  fee: bigint;
  tokenContractAddress: string;
  supportsPermit: boolean;
  check?: () => unknown;
  onPaid?: (hash: string) => unknown;
};

/** Uses the v1 relay. */
export function useSendErc20GaslessTransaction() {
  const networkMode = useCurrentAccountNetworkMode();
  return useMutation({
    mutationFn: async ({ account, amount, tokenContractAddress, ...rest }: GaslessVariables) => {
      const { executeRelayV1Transfer } = await import("../relays/v1/relayV1Transfer");
      return executeRelayV1Transfer({
        ...rest,
        networkMode,
        from: account,
        token: tokenContractAddress,
        recipientAmount: amount - rest.fee,
        onPrepared: rest.check,
      });
    },
  });
}
