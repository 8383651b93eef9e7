import { useIsFocused } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { bitcoinNetFor } from "@/base/addresses/bitcoinAddress";
import { zcashNetFor } from "@/base/addresses/zcashAddress";
import {
  networkOfService,
  type OtherAssetsAssetId,
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { ScannedChain } from "@/contacts/scanning/fieldScan";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { getOtherAssetsNetworkAddress } from "@/user/otherAssets/walletSet";
import { getContractAddressByAssetId } from "../../assets/tokenContracts";
import { FALLBACK_DECIMALS, parseBaseUnits } from "../../assets/units";
import { refreshBalances } from "../../balances/refreshBalances";
import { useAreBalancesKnown } from "../../balances/useAreBalancesKnown";
import type { OtherAssetsSendParams } from "../sendParams";
import {
  createSendOtherAssetsFormSchema,
  normalizeRecipient,
  type OtherAssetsSendFormValues,
  parseAmountUnits,
} from "./sendFormSchema";

type Field = keyof OtherAssetsSendFormValues;

const isNetwork = (name: string): name is OtherAssetsNetwork =>
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.some(({ network }) => network === name);

/** The contents of the send form, and the account's balances for it. */
export function useTransferDraft(opened: OtherAssetsSendParams) {
  const name = useCurrentAccount()?.name;
  const networkMode = useCurrentAccountNetworkMode();
  const account = useOtherAssetsAccount(name);
  const section = useServerConfigStore(({ serverConfig }) => serverConfig?.otherAssets);
  const [values, setValues] = useState<OtherAssetsSendFormValues>({
    assetSymbol: opened.defaultAssetSymbol ?? "",
    network: opened.defaultNetwork ?? "",
    address: opened.defaultAddress ?? "",
    amount: opened.defaultAmount ?? "",
  });
  /**
   * Only fields that the user has touched show an error. An address that the form was opened with counts as touched.
   * Otherwise, the user wouldn't know why it can't be used.
   */
  const [touchedFields, setTouchedFields] = useState<Partial<Record<Field, true>>>(
    opened.defaultAddress ? { address: true } : {},
  );
  const [scanned, setScanned] = useState<{ network: OtherAssetsNetwork; address?: string }>();

  const network = isNetwork(values.network) ? values.network : undefined;
  const ofNetwork = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter(
    (option) => option.network === network,
  );
  const asset = ofNetwork.find(({ symbol }) => symbol === values.assetSymbol);
  const native = ofNetwork.find(({ standard }) => standard === "");
  const sender = network ? (getOtherAssetsNetworkAddress(account, network, networkMode) ?? "") : "";
  const assets = sender && network ? account?.networks[network]?.assets : undefined;
  const held = asset && assets?.[asset.id];
  const decimals = held?.decimals ?? asset?.decimals ?? FALLBACK_DECIMALS;
  const balance = parseBaseUnits(held?.balance);
  const nativeBalance = parseBaseUnits(native && assets?.[native.id]?.balance);
  const amountUnits = parseAmountUnits(values.amount, decimals);
  const contract =
    asset && asset.standard !== ""
      ? getContractAddressByAssetId(networkMode, asset.id, section)
      : undefined;

  const nets = [bitcoinNetFor(networkMode), zcashNetFor(networkMode)] as const;
  const schema = createSendOtherAssetsFormSchema(decimals, balance, network, ...nets);
  const problems = schema.problemsOf(values);
  const shown = (field: Field) => (touchedFields[field] ? problems[field] : undefined);

  const change = (changed: Partial<OtherAssetsSendFormValues>) => {
    setValues((all) => ({ ...all, ...changed }));
    const touched = Object.fromEntries(Object.keys(changed).map((field) => [field, true]));
    setTouchedFields((all) => ({ ...all, ...touched }));
  };

  // A scanned code reports its network right before its address. The network applies only to that address.
  const isScanned = scanned?.address === values.address;
  const knownNetwork = values.network || (isScanned ? scanned.network : "");
  const changeAddress = (address: string) => {
    change({ address });
    setScanned((code) => code && { address, ...code });
  };

  const chooseAsset = (chosen: OtherAssetsNetwork, assetSymbol: string) => {
    const isOther = chosen !== values.network || assetSymbol !== values.assetSymbol;
    // If no asset was selected yet, the address stays, because the user is choosing the asset for this recipient.
    const isFirst = !values.assetSymbol && (!knownNetwork || knownNetwork === chosen);
    change({ network: chosen, assetSymbol });
    if (isOther && !isFirst && values.address !== "") {
      setValues((all) => ({ ...all, address: "" }));
      setTouchedFields((all) => ({ ...all, address: undefined }));
    }
  };

  const takeScannedChain = (chain: ScannedChain) => {
    if (chain === "bitcoin") change({ assetSymbol: "BTC", network: chain });
    else if (chain === "zcash") change({ assetSymbol: "ZEC", network: chain });
    else setScanned({ network: networkOfService(chain) });
  };

  return {
    name,
    networkMode,
    account,
    section,
    values,
    network,
    asset,
    native,
    sender,
    decimals,
    balance,
    nativeBalance,
    amountUnits,
    contract,
    isNative: asset?.standard === "",
    problems,
    shown: {
      address: shown("address"),
      amount: shown("amount"),
      asset: shown("network") ?? shown("assetSymbol"),
    },
    /** The asset picker opens automatically, with this network's assets first. */
    networkToOpen:
      (isScanned ? scanned.network : undefined) ??
      (opened.defaultNetwork && !opened.defaultAssetSymbol ? opened.defaultNetwork : undefined),
    /** In its standard format. Undefined if it isn't a valid recipient. */
    recipient:
      network && !problems.address
        ? normalizeRecipient(network, values.address.trim(), ...nets)
        : undefined,
    cleanValues: () => schema.valuesOf(values),
    change,
    changeAddress,
    touchAll: () =>
      setTouchedFields({ address: true, amount: true, assetSymbol: true, network: true }),
    chooseAsset,
    takeScannedChain,
  };
}

const REFRESH_INTERVAL_MS = 30_000;

/**
 * Refreshes the balances while the form is open. Usually the home screen does that, but users who come from a scanned
 * code may never have seen it. An unknown balance must not be treated as empty or too low.
 */
export function useFreshBalances(draft: TransferDraft) {
  const { name, networkMode, section, sender, asset, native } = draft;
  const isFocused = useIsFocused();
  // The configuration has the URLs of the chains' services, so no balance can be read before it has loaded.
  const isConfigAwaited = useServerConfigStore(
    ({ serverConfig, status }) => serverConfig === null && status !== "error",
  );
  const owner = { accountName: name ?? "", networkMode };
  const isAssetKnown = useAreBalancesKnown(owner, asset?.id);
  const isNativeKnown = useAreBalancesKnown(owner, native?.id);
  const [checkedIds, setCheckedIds] = useState("");
  const ids = [...new Set([asset?.id, native?.id])].filter((id) => id !== undefined).join();
  useEffect(() => {
    if (!isFocused || !name || ids === "" || isConfigAwaited) return undefined;
    const read = async () => {
      const wanted = ids.split(",") as OtherAssetsAssetId[];
      await refreshBalances({ accountName: name, networkMode }, wanted);
      setCheckedIds(ids);
    };
    void read();
    const timer = setInterval(() => void read(), REFRESH_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isFocused, name, networkMode, ids, isConfigAwaited, section, sender]);
  return {
    isKnown: !asset || isAssetKnown,
    isNativeKnown: !native || isNativeKnown,
    /** The first read has finished, successfully or not. */
    hasChecked: checkedIds === ids,
  };
}

export type TransferDraft = ReturnType<typeof useTransferDraft>;

/** Changes only if the user wants to send something else. */
export const draftKeyOf = (draft: TransferDraft): string =>
  JSON.stringify([
    draft.name,
    draft.networkMode,
    draft.network,
    draft.asset?.id,
    draft.sender,
    draft.values.address,
    draft.values.amount,
  ]);

/** Also changes with the decimals and the balance, which the fee may depend on. */
export const feeInputsKeyOf = (draft: TransferDraft): string =>
  JSON.stringify([draftKeyOf(draft), draft.decimals, String(draft.balance)]);
