// Derives an account's wallets on the other chains. Load this module only if a wallet is missing, since the
// cryptography makes it large.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { deriveOtherAssetsKeys } from "../keys/keySet";
import { getPathForChain } from "../keys/paths";
import { buildOtherAssetsNetworks, OTHER_ASSETS_PATHS } from "./buildOtherAssetsNetworks";

/** The layer-2 chain uses Ethereum's path. */
const VEXA_PATH = getPathForChain("ethereum");

export type DerivedWallets = {
  vexa: { address: string; privateKey: string };
  networks: OtherAssetsAccount["networks"];
};

/** `mnemonic`: the words, separated by single spaces. */
export async function deriveWallets(
  mnemonic: string,
  networkMode: NetworkMode,
): Promise<DerivedWallets> {
  const paths = [VEXA_PATH, ...OTHER_ASSETS_PATHS];
  const { hd, ...others } = await deriveOtherAssetsKeys(mnemonic, paths, networkMode);
  const [vexa, ...rest] = hd;
  return {
    vexa: { address: vexa!.address, privateKey: `0x${vexa!.privateKey}` },
    networks: buildOtherAssetsNetworks({ hd: rest, ...others }),
  };
}
