import { formatUnits, type Address } from "viem";
import { retryOnce } from "@/base/async/retryOnce";
import type { NetworkMode } from "@/base/config/networkModes";
import type { DerivedWallets } from "@/otherassets/derived/deriveWallets";
import { VEXA_ACCOUNT_TYPE, type VexaAccount } from "@/user/layer2/useVexaStore";
import { createVexaClient } from "../chain/vexaClient";

/** If the balance can't be read, it's "0" until the wallet's own screen loads it. */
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
