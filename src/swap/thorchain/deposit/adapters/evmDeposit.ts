// ETH and BNB go in through a contract of Thorchain, the router. The call's data is read by the wallet itself.
import { type Address, decodeFunctionData, type Hex, parseAbi, zeroAddress } from "viem";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { getEVMGasPrice, getEVMPendingNonce } from "@/otherassets/chains/evm/evmReads";
import { estimateEvmCall, signEvmCall } from "@/otherassets/chains/evm/evmTransfers";
import { reservedEvmFeeWei } from "@/otherassets/chains/evm/evmFees";
import { normalizePrivateKey } from "@/otherassets/chains/privateKey";
import { getOtherAssetsChainId } from "@/otherassets/endpoints/chainGuards";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import { getThorchainCoinMeta } from "../../relay/thorchainCoins";
import { demand, isSameText, type DepositRules } from "../checkDeposit";
import type { DepositAdapter } from "../depositAdapter";

const DEPOSIT_WITH_EXPIRY_ABI = parseAbi([
  "function depositWithExpiry(address vault, address asset, uint256 amount, string memo, uint256 expiration) payable",
]);
const DEPOSIT_WITH_EXPIRY_SELECTOR = "0x44bc937b";
const FALLBACK_THORCHAIN_DEPOSIT_GAS = 150_000n;
/** Longer ones find no place in a block anyway. */
const LONGEST_MEMO = 10_000;

/** A wrong checksum is no other address. "0x0" stands for none. */
const addressOf = (address: string): string =>
  /^0x0$/i.test(address.trim()) ? zeroAddress : address.trim().toLowerCase();

function decodeDepositWithExpiry(data: string) {
  demand(data.trim().slice(0, 10).toLowerCase() === DEPOSIT_WITH_EXPIRY_SELECTOR);
  try {
    const { args } = decodeFunctionData({ abi: DEPOSIT_WITH_EXPIRY_ABI, data: data.trim() as Hex });
    const [vault, asset, amount, memo, expiration] = args;
    return { vault, asset, amount, memo, expiration };
  } catch {
    return undefined;
  }
}

/** The chain's own coin stands under it. */
const isNativeAssetAddress = (address: string): boolean => addressOf(address) === zeroAddress;

const rules: DepositRules = {
  foreignFamilies: ["solana", "tron", "zcash", "utxo", "bitcoin"],
  addressOf,
  needsLegAddress: true,
  isPayerFirst: true,
  longestMemo: LONGEST_MEMO,
  read({ networkMode, payload, order }) {
    const { data, chain, chain_id: chainId, value, decoded = {} } = payload;
    const isSame = (one = "", other = "") => one !== "" && addressOf(one) === addressOf(other);
    demand(data && chainId !== undefined);
    demand(chain === undefined || isSameText(chain, order.coin_chain));
    const call = decodeDepositWithExpiry(data);
    demand(call);
    const { walletNetwork = "" } = getThorchainCoinMeta(order.coin_chain) ?? {};
    const { serverConfig } = useServerConfigStore.getState();
    const expected = getOtherAssetsChainId(serverConfig, networkMode, walletNetwork);
    demand(expected !== undefined, "unsupported_chain");
    demand(chainId === expected);
    const { to = "" } = payload;
    demand(isSame(to, decoded.router));
    demand(!order.terms?.router || isSame(to, order.terms.router));
    demand(isSame(call.vault, decoded.vault));
    // Only the chain's own coin is deposited.
    demand([call.asset, decoded.asset ?? ""].every(isNativeAssetAddress));
    demand(String(call.amount) === value);
    demand(call.memo === decoded.memo);
    demand(String(call.expiration) === String(payload.deposit_expiry));
    return { to: addressOf(to), memo: call.memo };
  },
};

export const estimateThorchainDepositFeeWei = async (
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
): Promise<bigint> =>
  reservedEvmFeeWei(await getEVMGasPrice(networkMode, network), FALLBACK_THORCHAIN_DEPOSIT_GAS);

export const evmDeposit: DepositAdapter = {
  rules,
  async sign({ networkMode, network, wallet, deposit, payload, terms }) {
    const { data, gas } = payload;
    demand(data && /^\d+$/.test(gas ?? ""));
    const { privateKey } = wallet;
    const payer = evmAccountOf(normalizePrivateKey(privateKey)).address;
    demand(addressOf(payer) === addressOf(wallet.address));
    const fees = await getEVMGasPrice(networkMode, network);
    const nonce =
      terms.nonce ?? (await getEVMPendingNonce(networkMode, { network, address: wallet.address }));
    const call = { to: deposit.to as Address, value: deposit.amount, data: data.trim() as Hex };
    const estimate = await estimateEvmCall(networkMode, { network, from: wallet.address }, call);
    const told = BigInt(gas!);
    const estimatedGas = estimate > told ? estimate : told;
    const signing = { network, privateKey, estimatedGas, nonce, ...fees };
    const { serialized, hash } = await signEvmCall(networkMode, signing, call);
    const fee = String(reservedEvmFeeWei(fees, estimatedGas));
    return { id: hash, bytes: serialized, fee, nonce };
  },
  quote: async ({ networkMode, network }) => ({
    ok: true,
    fee: await estimateThorchainDepositFeeWei(networkMode, network),
  }),
};
