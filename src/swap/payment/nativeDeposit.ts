// Builds and signs the deposit for a buy when the wallet pays it directly. Balances and fees are read again right
// before signing. Rate-limited requests are retried, which is safe, since none of them sends the payment.
import { isUnsignedAmount } from "@/base/amounts/unsignedAmount";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { getBalance } from "@/otherassets/chains/balances";
import { with429Retry } from "@/otherassets/chains/request";
import type { SignedTransfer } from "@/otherassets/kept/keptTransfer";
import type { SigningTerms } from "@/otherassets/kept/runTransfer";
import type {
  OtherAssetsAssetBalance,
  OtherAssetsNetworkWallet,
} from "@/user/otherAssets/otherAssetsAccount";
import type { SwapOrder } from "../relay/order";
import {
  formatSwapPairLabel,
  normalizeOrderChain,
  swapChainNativeAsset,
} from "../relay/swapChains";
import { DepositStoppedError } from "./payableOrder";

const DEFAULT_ENERGY_PRICE = 420;

/** At most four attempts. `tag` names the step in the log. */
export const withRateLimitRetry = <T>(step: () => Promise<T>, tag: string): Promise<T> =>
  with429Retry(step, `swap:confirm:${tag}`, {
    backoffMs: [500, 1500, 3500],
    maxRetryAfterMs: Infinity,
  });

export type NativeDeposit = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  order: SwapOrder;
  wallet: OtherAssetsNetworkWallet;
  asset: OtherAssetsAssetBalance;
  /** The token's contract address. */
  contract: string;
  privateKey: string;
  /** Called before signing, with the fee in the native coin's base units. */
  onFee?: (fee: bigint) => void;
};

const amountOf = ({ order }: NativeDeposit): bigint => {
  const { amount_in: amount } = order;
  if (isUnsignedAmount(amount) && BigInt(amount) > 0n) return BigInt(amount);
  throw new DepositStoppedError("otherAssets:swap.nvtGas.errors.changed");
};

const transferOf = (deposit: NativeDeposit) => ({
  from: deposit.wallet.address,
  to: deposit.order.deposit_address ?? "",
  value: amountOf(deposit),
  contractAddress: deposit.contract,
});

async function assertTokenBalance(deposit: NativeDeposit) {
  const { networkMode, order, wallet, asset, contract } = deposit;
  const holding = { network: wallet, asset, contractAddress: contract };
  const { balance } = await withRateLimitRetry(
    () => getBalance(networkMode, holding),
    "freshEvmBalance",
  );
  if (BigInt(balance) >= amountOf(deposit)) return;
  const token = formatSwapPairLabel(order.token, order.chain);
  throw new DepositStoppedError(
    "otherAssets:swap.errors.insufficientTokenBalance",
    { token },
    true,
  );
}

async function assertCoinBalance({ networkMode, order, wallet }: NativeDeposit, fee: bigint) {
  const native = swapChainNativeAsset(normalizeOrderChain(order.chain));
  const read = () => getBalance(networkMode, { network: wallet, asset: { standard: "" } });
  const { balance } = await withRateLimitRetry(read, "freshNativeBalance");
  if (BigInt(balance) >= fee) return;
  throw new DepositStoppedError("otherAssets:swap.errors.insufficientNativeForGas", {
    symbol: native?.symbol ?? "",
  });
}

async function signEvmDeposit(
  deposit: NativeDeposit,
  terms: SigningTerms,
): Promise<SignedTransfer> {
  const { networkMode, network, wallet, privateKey } = deposit;
  const { getERC20EstimateGas, getEVMGasPrice, getEVMPendingNonce } =
    await import("@/otherassets/chains/evm/evmReads");
  const { signErc20Transfer } = await import("@/otherassets/chains/evm/evmTransfers");
  const { bufferEvmGas } = await import("@/otherassets/chains/evm/evmFees");
  await assertTokenBalance(deposit);
  const transfer = transferOf(deposit);
  const { gasWei: estimatedGas } = await withRateLimitRetry(
    () => getERC20EstimateGas(networkMode, { network, ...transfer }),
    "erc20EstimateGas",
  );
  const { maxFeePerGas, maxPriorityFeePerGas } = await withRateLimitRetry(
    () => getEVMGasPrice(networkMode, network),
    "evmGasPrice",
  );
  const fee = maxFeePerGas * bufferEvmGas(estimatedGas);
  deposit.onFee?.(fee);
  await assertCoinBalance(deposit, fee);
  const nonce =
    terms.nonce ?? (await getEVMPendingNonce(networkMode, { network, address: wallet.address }));
  const { to, value: amount, contractAddress } = transfer;
  const gas = { estimatedGas, maxFeePerGas, maxPriorityFeePerGas };
  const order = { network, privateKey, to, amount, contractAddress, nonce, ...gas };
  const { hash, serialized } = await signErc20Transfer(networkMode, order);
  return { id: hash, bytes: serialized, fee: String(fee), nonce };
}

async function signTronDeposit(deposit: NativeDeposit): Promise<SignedTransfer> {
  const { networkMode, privateKey } = deposit;
  const { createTrc20Transaction, getTrc20EstimateEnergy, signTronTransaction } =
    await import("@/otherassets/chains/tron/tronTransfers");
  const { getTronChainParameter } = await import("@/otherassets/chains/tron/tronReads");
  await assertTokenBalance(deposit);
  const transfer = transferOf(deposit);
  const energy = await withRateLimitRetry(
    () => getTrc20EstimateEnergy(networkMode, transfer),
    "trc20EstimateEnergy",
  );
  const price = await withRateLimitRetry(
    () => getTronChainParameter(networkMode, "getEnergyFee"),
    "tronChainParameter:getEnergyFee",
  );
  const feeLimit = Math.ceil((energy * (price?.value ?? DEFAULT_ENERGY_PRICE) * 12) / 10);
  const fee = BigInt(feeLimit);
  deposit.onFee?.(fee);
  await assertCoinBalance(deposit, fee);
  const tx = await withRateLimitRetry(
    () => createTrc20Transaction(networkMode, { ...transfer, feeLimit }),
    "createTrc20Transaction",
  );
  const signed = await signTronTransaction(networkMode, tx, privateKey);
  const { expiration } = signed.raw_data;
  return { id: signed.txID, bytes: JSON.stringify(signed), fee: String(fee), expiration };
}

/** Rejects with a `DepositStoppedError` if the order's amount is invalid or a balance is too low. */
export const signNativeDeposit = (
  deposit: NativeDeposit,
  terms: SigningTerms,
): Promise<SignedTransfer> =>
  deposit.network === "tron" ? signTronDeposit(deposit) : signEvmDeposit(deposit, terms);
