// The relay identifies the user by the account's Ethereum key, in every network mode.
import { useMemo } from "react";
import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import type { OtherAssetsNetworkWallet } from "@/user/otherAssets/otherAssetsAccount";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import type { SwapRequestSigner } from "../../relay/requestSigning";

type Wallet = Pick<OtherAssetsNetworkWallet, "address" | "privateKey">;

type EvmSigner = Extract<SwapRequestSigner, { addressType: "evm" }>;

/** The signing library is loaded only when the first request is signed. */
function signerOf({ address, privateKey }: Partial<Wallet>): EvmSigner | undefined {
  if (!address || !privateKey || !/^(0x)?[0-9a-f]{64}$/i.test(privateKey)) return undefined;
  const signMessage: EvmSigner["account"]["signMessage"] = async (text) => {
    const { makeRequestSigner } = await import("../../relay/requestSigning");
    const signer = makeRequestSigner(false, privateKey) as EvmSigner;
    return signer.account.signMessage(text);
  };
  return { addressType: "evm", account: { address: address as `0x${string}`, signMessage } };
}

/** The current account's signer, and its wallets on the coins' chains. */
export function useThorchainSigner() {
  const networks = useOtherAssetsAccount(useCurrentAccount()?.name)?.networks;
  const { address, privateKey } = networks?.["ethereum"] ?? {};
  const signer = useMemo(() => signerOf({ address, privateKey }), [address, privateKey]);
  return useMemo(
    () => ({
      /** Undefined without a usable key. */
      signer,
      walletOn: (network: OtherAssetsNetwork | undefined): Wallet | undefined =>
        network && networks && entryOf(networks, network),
    }),
    [signer, networks],
  );
}
