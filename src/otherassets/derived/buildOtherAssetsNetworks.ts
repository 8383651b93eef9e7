// Builds an account's wallets on the other chains from its keys.
import { tronAddressOf } from "@/base/addresses/tronAddress";
import {
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import type { OtherAssetsKeySet } from "../keys/keySet";
import { getPathForChain } from "../keys/paths";

/**
 * Several assets can share a network, so repeats are dropped. The order of first appearance stays
 * and also sets the order of the derivation paths.
 */
export const OTHER_ASSETS_NETWORK_KEYS: readonly OtherAssetsNetwork[] = [
  ...new Set(SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.map(({ network }) => network)),
];

/** The networks whose derivation paths are passed to `deriveOtherAssetsKeys`. */
const HD_NETWORKS = OTHER_ASSETS_NETWORK_KEYS.filter(
  (network) => network !== "solana" && network !== "bitcoin" && network !== "zcash",
);
/**
 * Keys are matched to networks by position alone, so a caller that derives extra paths must remove
 * their keys before passing `hd` on.
 */
export const OTHER_ASSETS_PATHS: readonly string[] = HD_NETWORKS.map((network) =>
  getPathForChain(network),
);

type Keys = { address: string; privateKey: string };

/** `hd` is in the order of `OTHER_ASSETS_PATHS`. Balances are 0 until they're loaded. */
export function buildOtherAssetsNetworks({
  hd,
  ...others
}: OtherAssetsKeySet): OtherAssetsAccount["networks"] {
  const keysOf = (network: OtherAssetsNetwork): Keys => {
    // These must be the same networks that `HD_NETWORKS` leaves out. For one missing here,
    // `indexOf` would give -1, and destructuring the undefined entry would throw.
    if (network === "solana" || network === "bitcoin" || network === "zcash")
      return others[network];
    const { address, privateKey } = hd[HD_NETWORKS.indexOf(network)]!;
    // Tron's path yields an address that still needs converting, while the private key is used
    // unchanged.
    return { address: network === "tron" ? tronAddressOf(address) : address, privateKey };
  };
  const walletOf = (network: OtherAssetsNetwork) => {
    const { address, privateKey } = keysOf(network);
    const assets = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter(
      (asset) => asset.network === network,
    );
    // Assets are keyed by ID, so each ID must be unique within its network, or the later asset
    // replaces the earlier one.
    return {
      network,
      address,
      privateKey,
      assets: Object.fromEntries(
        assets.map(({ id, decimals, standard, symbol }) => [
          id,
          { balance: "0", decimals, standard, symbol },
        ]),
      ),
    };
  };
  return Object.fromEntries(
    OTHER_ASSETS_NETWORK_KEYS.map((network) => [network, walletOf(network)]),
  );
}
