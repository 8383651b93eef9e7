// What it takes to open an account's wallets on the other chains. Load this module only when one is missing: the keys
// and the chain client make it large.
import { formatUnits, type Address } from "viem";
import { retryOnce } from "@/base/async/retryOnce";
import type { NetworkMode } from "@/base/config/networkModes";
import { VEXA_ACCOUNT_TYPE, type VexaAccount } from "@/user/layer2/useVexaStore";
import { createVexaClient } from "../vexaClient";
import { deriveOtherAssetsKeys } from "@/otherassets/keys/keySet";
import { getPathForChain } from "@/otherassets/keys/paths";
import {
  buildOtherAssetsNetworks,
  OTHER_ASSETS_PATHS,
} from "@/otherassets/derived/buildOtherAssetsNetworks";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";

/** The layer-2 chain has no path of its own. */
const VEXA_PATH = getPathForChain("ethereum")!;

export type DerivedWallets = {
  vexa: { address: string; privateKey: string };
  networks: OtherAssetsAccount["networks"];
};

/** `mnemonic` is the words with single blanks between them. */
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

/** The balance is "0" when the chain can't be asked, until the wallet's own screen reads it. */
export async function newVexaAccount(
  wallet: DerivedWallets["vexa"],
  networkMode: NetworkMode,
): Promise<VexaAccount> {
  const balance = await retryOnce("Vexa balance", () =>
    createVexaClient(networkMode).getBalance({ address: wallet.address as Address }),
  );
  return {
    ...wallet,
    balance: balance.ok ? formatUnits(balance.value, 18) : "0",
    type: VEXA_ACCOUNT_TYPE.derived,
    networkMode,
  };
}
