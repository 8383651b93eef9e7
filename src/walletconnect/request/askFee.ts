// What a DApp leaves out of its transaction's fee, as the chain says it at this moment.
import { type Address, Eip1559FeesNotSupportedError, type PublicClient } from "viem";
import { bufferEvmGas } from "@/otherassets/chains/evm/evmFees";
import { rpcRefusalOf } from "@/otherassets/chains/evm/evmRefusals";
import { is429Error, isPassingFailure } from "@/otherassets/chains/request";
import { type ChainPlace, LAYER_2 } from "../chains";
import { clientOf, NO_NODE } from "./chainAccess";
import { mostFeeOf, type TransactionTerms } from "./transaction";

type Price = Pick<TransactionTerms, "gasPrice" | "maxFeePerGas" | "maxPriorityFeePerGas">;

/** In the words of a node that refuses to take the transaction. */
const TOO_FEW_COINS = "Insufficient funds for gas * price + value";

/** What a transfer of coins takes where no contract runs. Its estimate is no guess. */
const PLAIN_GAS = 21_000n;

async function priceOf(
  { gasPrice, maxFeePerGas, maxPriorityFeePerGas }: TransactionTerms,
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
  { to, data, value }: TransactionTerms,
  client: PublicClient,
  account: Address,
) {
  const gas = await client.estimateGas({ account, to, data, value });
  return gas > PLAIN_GAS ? bufferEvmGas(gas) : gas;
}

export type FeeAnswer =
  /** With gas and price. */
  | { terms: TransactionTerms }
  /** Why it would fail. */
  | { problem: string };

/** Rejects when the chain can't be reached. */
export async function askFee(
  terms: TransactionTerms,
  place: ChainPlace,
  account: string,
): Promise<FeeAnswer> {
  if (!place.rpcUrl) return { problem: NO_NODE };
  const client = clientOf(place);
  const address = account as Address;
  try {
    const [price, gas, balance] = await Promise.all([
      priceOf(terms, client, place.network === LAYER_2),
      terms.gas ?? gasOf(terms, client, address),
      client.getBalance({ address }),
    ]);
    const whole = { ...terms, ...price, gas };
    const isCovered = balance >= terms.value + mostFeeOf(whole)!;
    return isCovered ? { terms: whole } : { problem: TOO_FEW_COINS };
  } catch (error) {
    const refusal = rpcRefusalOf(error);
    // Where the node is out, or turns callers away, its words are not about the transaction.
    if (!refusal || isPassingFailure(refusal) || is429Error(refusal)) throw error;
    return { problem: refusal.message };
  }
}
