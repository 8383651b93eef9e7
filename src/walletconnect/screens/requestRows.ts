// What a request's card says of it, made from the very values that get signed.
import { formatEther, formatGwei } from "viem";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import type { Translate } from "@/i18n/keys";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { chainPlaceOf } from "../chains";
import type { RequestReading } from "../request/readRequest";
import type { TransactionTerms } from "../request/transaction";
import type { ShownField } from "../request/typedData";

export type RequestRow = {
  label: string;
  value: string;
  /** How deep it lies within the data. */
  depth?: number;
  isAddress?: boolean;
  /** It stands in the place of a row that is still to come. */
  isStatus?: boolean;
};

type Told = {
  t: Translate;
  chainId: number;
  decimals: number | undefined;
  /** In base units, or what to say in its place. */
  mostFee?: bigint | string;
};

const UNLIMITED = 2n ** 255n;

const short = (address: string) => truncateWalletAddress(address, 6, 4);
const coinOf = (chainId: number) => chainPlaceOf(chainId)?.chain.nativeCurrency.symbol ?? "";

/** The token whose decimals the card needs. */
export const tokenOf = (reading: RequestReading): string | undefined =>
  reading.kind === "transaction" && reading.act.party ? reading.terms.to : undefined;

/** In one sentence. */
export function describeRequest(reading: RequestReading, { t, decimals }: Told): string {
  const what = reading.kind === "unreadable" ? reading.what : reading.kind;
  if (what === "message") return t("dappConnection:sessionRequest.signMessageDesc");
  if (what === "typedData") return t("dappConnection:sessionRequest.signTypedDataDesc");
  if (what === "other") return t("dappConnection:sessionRequest.signatureRequest");
  if (reading.kind !== "transaction") {
    return t("dappConnection:sessionRequest.contractInteraction");
  }
  const { act, terms } = reading;
  if (act.kind === "native") {
    const amount = formatEther(terms.value);
    return t("dappConnection:sessionRequest.sendNative", { amount, to: short(act.to) });
  }
  if (act.kind === "token") {
    const isKnown = decimals !== undefined && act.units > 0n;
    const amount = isKnown ? fromBaseUnits(act.units, decimals) : "?";
    return t("dappConnection:sessionRequest.sendToken", { amount, to: short(act.party) });
  }
  const key = act.kind === "approval" ? "approveSpend" : "contractInteraction";
  return t(`dappConnection:sessionRequest.${key}`);
}

const flat = (fields: readonly ShownField[], depth = 0): RequestRow[] =>
  fields.flatMap(({ name, value, fields: inner }) => [
    { label: name, value: value ?? "", depth, isAddress: /^0x[0-9a-f]{40}$/i.test(value ?? "") },
    ...flat(inner ?? [], depth + 1),
  ]);

function feeRows(
  { gasPrice, maxFeePerGas }: TransactionTerms,
  { t, chainId, mostFee }: Told,
): RequestRow[] {
  const rows: RequestRow[] = [];
  const price = gasPrice ?? maxFeePerGas;
  if (price !== undefined) {
    rows.push({ label: t("own:connect.gasPrice"), value: `${formatGwei(price)} Gwei` });
  }
  if (typeof mostFee === "string") rows.push({ label: "", value: mostFee, isStatus: true });
  else if (mostFee !== undefined) {
    const value = `${formatEther(mostFee)} ${coinOf(chainId)}`;
    rows.push({ label: t("own:connect.mostFee"), value });
  }
  return rows;
}

function amountOf(units: bigint, { t, decimals }: Told): string {
  if (units >= UNLIMITED) return t("own:connect.unlimited");
  return decimals === undefined
    ? t("own:connect.inBaseUnits", { amount: String(units) })
    : fromBaseUnits(units, decimals);
}

export function rowsOf(reading: RequestReading, told: Told): RequestRow[] {
  const { t, chainId } = told;
  switch (reading.kind) {
    case "message":
      return [{ label: t("own:connect.message"), value: reading.text }];
    case "typedData":
      return [
        { label: t("own:connect.domain"), value: "" },
        ...flat(reading.domain, 1),
        { label: reading.data.primaryType, value: "" },
        ...flat(reading.message, 1),
      ];
    case "transaction": {
      const { act, terms } = reading;
      const rows: RequestRow[] = [];
      if (act.party) {
        const label = act.kind === "approval" ? "own:connect.spender" : "own:connect.recipient";
        rows.push({ label: t(label), value: act.party, isAddress: true });
        rows.push({ label: t("own:connect.amount"), value: amountOf(act.units, told) });
      }
      const isPayee = act.kind === "native";
      rows.push({
        label: t(isPayee ? "own:connect.recipient" : "own:connect.contract"),
        value: terms.to ?? t("own:connect.newContract"),
        isAddress: !!terms.to,
      });
      if (terms.value > 0n) {
        const label = isPayee ? "own:connect.amount" : "own:connect.coins";
        rows.push({ label: t(label), value: `${formatEther(terms.value)} ${coinOf(chainId)}` });
      }
      rows.push(...feeRows(terms, told));
      // Nobody can say what such a call does: here is at least all of it.
      if (!isPayee && !act.party)
        rows.push({ label: t("own:connect.callData"), value: terms.data });
      return rows;
    }
    default:
      return [];
  }
}
