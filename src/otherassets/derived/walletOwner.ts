// The account that wallets on other chains belong to. It can be deleted while they're being derived, so this module
// also checks whether it still exists.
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

/**
 * Whether the entry saved under this account's name belongs to an account with the same name in another network mode.
 */
export const belongsToOtherNetworkMode = (
  entry: { networkMode?: string } | undefined,
  networkMode: NetworkMode,
) => !!entry?.networkMode && entry.networkMode !== networkMode;
