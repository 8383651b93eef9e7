// ETH and BNB are deposited through Thorchain's router contract. The wallet decodes the call data itself to check it.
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
import { assert, isSameText, type DepositRules } from "../checkDeposit";
import type { DepositAdapter } from "../depositAdapter";

const DEPOSIT_WITH_EXPIRY_ABI = parseAbi([
  "function depositWithExpiry(address vault, address asset, uint256 amount, string memo, uint256 expiration) payable",
]);
const DEPOSIT_WITH_EXPIRY_SELECTOR = "0x44bc937b";
/**
 * Used for quotes, when there is no call data to estimate from. `sign` works with a real estimate
 * instead.
 */
const FALLBACK_THORCHAIN_DEPOSIT_GAS = 150_000n;
/** Far more than a real memo needs. */
const MAX_MEMO_BYTES = 10_000;

/** Ignores case, so a wrong checksum doesn't matter. "0x0" means the zero address. */
const addressOf = (address: string): string =>
  /^0x0$/i.test(address.trim()) ? zeroAddress : address.trim().toLowerCase();

/**
 * The first ten characters are "0x" and the four selector bytes. Another function's selector fails
 * the assertion, while arguments that can't be decoded give undefined, which the caller must
 * reject.
 */
function decodeDepositWithExpiry(data: string) {
  assert(data.trim().slice(0, 10).toLowerCase() === DEPOSIT_WITH_EXPIRY_SELECTOR);
  try {
    const { args } = decodeFunctionData({ abi: DEPOSIT_WITH_EXPIRY_ABI, data: data.trim() as Hex });
    const [vault, asset, amount, memo, expiration] = args;
    return { vault, asset, amount, memo, expiration };
  } catch {
    return undefined;
  }
}

/** The zero address stands for the chain's native coin. */
const isNativeAssetAddress = (address: string): boolean => addressOf(address) === zeroAddress;

const rules: DepositRules = {
  foreignFamilies: ["solana", "tron", "zcash", "utxo", "bitcoin"],
  addressOf,
  needsLegAddress: true,
  isPayerFirst: true,
  maxMemoBytes: MAX_MEMO_BYTES,
  // Compares the call data with the relay's decoded fields, the payload and the order, since the
  // call data is what gets signed. Any mismatch throws. The result holds the router as the
  // recipient; the vault stays inside the call data.
  parse({ networkMode, payload, order }) {
    const { data, chain, chain_id: chainId, value, decoded = {} } = payload;
    // An empty first value never matches. Without that condition, two missing addresses would both
    // become "" and count as equal.
    const isSame = (one = "", other = "") => one !== "" && addressOf(one) === addressOf(other);
    assert(data && chainId !== undefined);
    // The chain's name may be left out, but if it is given, it must be the order's.
    assert(chain === undefined || isSameText(chain, order.coin_chain));
    const call = decodeDepositWithExpiry(data);
    assert(call);
    const { walletNetwork = "" } = getThorchainCoinMeta(order.coin_chain) ?? {};
    const { serverConfig } = useServerConfigStore.getState();
    const expected = getOtherAssetsChainId(serverConfig, networkMode, walletNetwork);
    // A chain without a configured id gets its own reason, to tell it apart from a deposit whose
    // id is merely wrong.
    assert(expected !== undefined, "unsupported_chain");
    assert(chainId === expected);
    const { to = "" } = payload;
    assert(isSame(to, decoded.router));
    // The router named in the order's terms is optional. The one in the decoded fields isn't: the
    // line above fails without it.
    assert(!order.terms?.router || isSame(to, order.terms.router));
    assert(isSame(call.vault, decoded.vault));
    // Only the chain's native coin is deposited.
    assert([call.asset, decoded.asset ?? ""].every(isNativeAssetAddress));
    // `value` has to be the plain decimal form: an amount of 5n matches "5", but not "05" or
    // "0x5".
    assert(String(call.amount) === value);
    // Unlike the addresses, the memo is compared exactly, including case.
    assert(call.memo === decoded.memo);
    // The call holds a bigint and the payload may hold a number, which `===` would never treat as
    // equal, so both are compared as text.
    assert(String(call.expiration) === String(payload.deposit_expiry));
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
    // Digits only, so a missing gas value fails here and `BigInt(gas!)` below can't throw.
    assert(data && /^\d+$/.test(gas ?? ""));
    const { privateKey } = wallet;
    // The payer is derived from the private key, so a key that doesn't belong to the wallet's
    // address is refused before anything is signed.
    const payer = evmAccountOf(normalizePrivateKey(privateKey)).address;
    assert(addressOf(payer) === addressOf(wallet.address));
    const fees = await getEVMGasPrice(networkMode, network);
    // A nonce given in the terms is used again, even if it is 0. Two transactions from one account
    // with the same nonce can't both be mined.
    const nonce =
      terms.nonce ?? (await getEVMPendingNonce(networkMode, { network, address: wallet.address }));
    const call = { to: deposit.to as Address, value: deposit.amount, data: data.trim() as Hex };
    const estimate = await estimateEvmCall(networkMode, { network, from: wallet.address }, call);
    const suggestedGas = BigInt(gas!);
    // Takes the higher of the two: with an estimate of 90,000 and a suggestion of 100,000, the
    // call is signed for 100,000. The suggestion can therefore raise the gas but not lower it.
    const estimatedGas = estimate > suggestedGas ? estimate : suggestedGas;
    const signing = { network, privateKey, estimatedGas, nonce, ...fees };
    const { serialized, hash } = await signEvmCall(networkMode, signing, call);
    // Based on the same gas and prices as the signed call, so the reported fee belongs to this
    // transaction and not to the earlier quote.
    const fee = String(reservedEvmFeeWei(fees, estimatedGas));
    return { id: hash, bytes: serialized, fee, nonce };
  },
  quote: async ({ networkMode, network }) => ({
    ok: true,
    fee: await estimateThorchainDepositFeeWei(networkMode, network),
  }),
};
