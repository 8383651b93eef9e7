// Fetches the gas and the gas price from the chain if a DApp didn't set them.
import { type Address, Eip1559FeesNotSupportedError, type PublicClient } from "viem";
import { bufferEvmGas } from "@/otherassets/chains/evm/evmFees";
import { rpcErrorIn } from "@/otherassets/chains/evm/evmNodeErrors";
import { fundsErrorText, isFundsError } from "@/otherassets/chains/evm/fundsError";
import { is429Error, isTransientError } from "@/otherassets/chains/request";
import { type ChainInfo, LAYER_2 } from "../chains";
import { clientOf, NO_NODE } from "./chainAccess";
import { maxFeeOf, type TransactionRequest } from "./transaction";

type Price = Pick<TransactionRequest, "gasPrice" | "maxFeePerGas" | "maxPriorityFeePerGas">;

/** The gas for a plain transfer of coins, which runs no contract. It's exact, so it needs no buffer. */
const PLAIN_GAS = 21_000n;

async function priceOf(
  { gasPrice, maxFeePerGas, maxPriorityFeePerGas }: TransactionRequest,
  client: PublicClient,
  isLayer2: boolean,
): Promise<Price> {
  if (gasPrice !== undefined) return { gasPrice };
  if (maxFeePerGas !== undefined) return { maxFeePerGas, maxPriorityFeePerGas };
  const legacy = async () => ({ gasPrice: await client.getGasPrice() });
  if (isLayer2) return legacy();
  try {
    return await client.estimateFeesPerGas();
  } catch (error) {
    if (error instanceof Eip1559FeesNotSupportedError) return legacy();
    throw error;
  }
}

async function gasOf(
  { to, data, value }: TransactionRequest,
  client: PublicClient,
  account: Address,
) {
  const gas = await client.estimateGas({ account, to, data, value });
  return gas > PLAIN_GAS ? bufferEvmGas(gas) : gas;
}

export type FeeResult =
  /** With gas and price filled in. */
  | { terms: TransactionRequest }
  /** Why the transaction would fail. */
  | { problem: string };

/** Rejects if the chain can't be reached. */
export async function fetchFee(
  terms: TransactionRequest,
  chainInfo: ChainInfo,
  account: string,
): Promise<FeeResult> {
  if (!chainInfo.rpcUrl) return { problem: NO_NODE };
  const client = clientOf(chainInfo);
  const address = account as Address;
  const lackOfFunds = () => ({
    problem: fundsErrorText(chainInfo.chain.nativeCurrency.symbol, terms.value === 0n),
  });
  try {
    const [price, gas, balance] = await Promise.all([
      priceOf(terms, client, chainInfo.network === LAYER_2),
      terms.gas ?? gasOf(terms, client, address),
      client.getBalance({ address }),
    ]);
    const fullTerms = { ...terms, ...price, gas };
    const isCovered = balance >= terms.value + maxFeeOf(fullTerms)!;
    return isCovered ? { terms: fullTerms } : lackOfFunds();
  } catch (error) {
    const rpcError = rpcErrorIn(error);
    // If the node is down or limits the request rate, its error isn't about the transaction.
    if (!rpcError || isTransientError(rpcError) || is429Error(rpcError)) throw error;
    return isFundsError(rpcError) ? lackOfFunds() : { problem: rpcError.message };
  }
}
