// Whose wallets on other chains they are, and whether he is still there: accounts can go while wallets are derived.
import { isLegacyAddress } from "@/base/addresses/addresses";
import type { NetworkMode } from "@/base/config/networkModes";
import {
  accountNetworkMode,
  isDAZAccount,
  type DAZAccount,
  type UserAccount,
} from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";

export type DerivableAccount = DAZAccount & { mnemonic: string[] };

export const isDerivableAccount = (account: UserAccount | undefined): account is DerivableAccount =>
  !!account &&
  isDAZAccount(account) &&
  !isLegacyAddress(account.shortAddress ?? "") &&
  !!account.mnemonic?.length;

export type WalletOwner = { name: string; networkMode: NetworkMode; mnemonic: string };

export const phraseOf = ({ mnemonic }: DerivableAccount) => mnemonic.join(" ");

export const isStillThere = ({ name, networkMode, mnemonic }: WalletOwner): boolean =>
  useUserStore
    .getState()
    .accounts.some(
      (account) =>
        account.name === name &&
        accountNetworkMode(account) === networkMode &&
        isDerivableAccount(account) &&
        phraseOf(account) === mnemonic,
    );

/** It stands under the name of this account, but belongs to a namesake in another network mode. */
export const belongsToNamesake = (
  entry: { networkMode?: string } | undefined,
  networkMode: NetworkMode,
) => !!entry?.networkMode && entry.networkMode !== networkMode;
