import { useEffect, type ReactNode } from "react";
import { bitcoinNetFor, normalizeBitcoinAddress } from "@/base/addresses/bitcoinAddress";
import { storage } from "@/base/storage/storage";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { usePavroRegistration } from "@/chain/payout/usePavroRegistration";
import { AutoConsolidationRunners } from "@/chain/utxo/merge/AutoConsolidationRunners";
import { useUtxoSplitRunner } from "@/chain/utxo/split/useUtxoSplitRunner";
import { useEarnRecovery } from "@/earn/useEarnRecovery";
import { useMigrateLegacyAddressBook } from "@/contacts/useMigrateLegacyAddressBook";
import { useEnsureDerivedWallets } from "@/layer2/derived/useEnsureDerivedWallets";
import { useActiveTransferGaslessWatch } from "@/otherassets/relays/jobs/useActiveTransferGaslessWatch";
import { usePcQrNotificationQueue } from "@/payments/pcQr/usePcQrNotificationQueue";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { startAutoBackup } from "@/settings/backup/autoBackup";
import { useSyncCoinDeposits } from "@/swap/thorchain/deposit/useSyncCoinDeposits";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { useWalletConnectInit } from "@/walletconnect/useWalletConnectInit";
import { getOtherAssetsNetworkAddress } from "@/user/otherAssets/walletSet";
import { InFlightBuysJob } from "./InFlightBuysJob";
import { usePayoutSplit } from "./usePayoutSplit";

function usePayoutRegistration(): void {
  const networkMode = useCurrentAccountNetworkMode();
  const wallets = useOtherAssetsAccount(useCurrentAccount()?.name);
  const isLoaded = useHasLoaded(useOtherAssetsStore);
  const isVaultReady = useVaultStore((state) => state.isReady);
  const addressOn = (network: "bitcoin" | "ethereum") =>
    getOtherAssetsNetworkAddress(wallets, network, networkMode);
  const addresses = {
    btc: normalizeBitcoinAddress(addressOn("bitcoin") ?? "", bitcoinNetFor(networkMode)),
    eth: addressOn("ethereum"),
  };
  usePavroRegistration(isVaultReady && isLoaded ? addresses : undefined);
}

/** Older versions saved the mining pool's session unencrypted. Reading it moves it to the vault. */
function useMigrateMiningSession(): void {
  const isVaultReady = useVaultStore((state) => state.isReady);
  useEffect(() => {
    if (!isVaultReady) return;
    const move = async () => {
      if ((await storage.getItem("mining-auth")) === null) return;
      const { miningAuthStorage } = await import("@/mining/pool/miningAuthStorage");
      await miningAuthStorage.getItem();
    };
    move().catch(() =>
      console.warn("The saved mining session couldn't be moved to the vault yet."),
    );
  }, [isVaultReady]);
}

function useAutoBackup(): void {
  const isVaultReady = useVaultStore((state) => state.isReady);
  useEffect(() => {
    if (isVaultReady) startAutoBackup();
  }, [isVaultReady]);
}

/** A separate component, so that responses from the node rerender only this job and not all of them. */
function UtxoSplitJob(): ReactNode {
  useUtxoSplitRunner();
  return null;
}

/** Jobs that run alongside the screens and show nothing. */
export function BackgroundJobs(): ReactNode {
  useMigrateLegacyAddressBook();
  useEnsureDerivedWallets();
  usePayoutRegistration();
  useEarnRecovery();
  useWalletConnectInit();
  useActiveTransferGaslessWatch(useCurrentAccount()?.name);
  usePcQrNotificationQueue();
  usePayoutSplit();
  useMigrateMiningSession();
  useAutoBackup();
  useSyncCoinDeposits();
  return (
    <>
      <UtxoSplitJob />
      <AutoConsolidationRunners />
      <InFlightBuysJob />
    </>
  );
}
