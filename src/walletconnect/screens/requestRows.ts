// What a request's card shows, made from the same values that get signed.
import { formatEther, formatGwei } from "viem";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import type { Translate } from "@/i18n/keys";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { chainInfoOf } from "../chains";
import type { ParsedRequest } from "../request/parseRequest";
import type { TransactionRequest } from "../request/transaction";
import type { ShownField } from "../request/typedData";

export type RequestRow = {
  label: string;
  value: string;
  /** How deeply the field is nested in the data. */
  depth?: number;
  isAddress?: boolean;
  /** A message in place of a row that isn't available yet. */
  isStatus?: boolean;
};

type RequestRowContext = {
  t: Translate;
  chainId: number;
  decimals: number | undefined;
  /** In base units, or a message to show instead. */
  maxFee?: bigint | string;
};

const UNLIMITED = 2n ** 255n;

const short = (address: string) => truncateWalletAddress(address, 6, 4);
const coinOf = (chainId: number) => chainInfoOf(chainId)?.chain.nativeCurrency.symbol ?? "";

/** The token whose decimals the card needs, if any. */
export const tokenOf = (parsed: ParsedRequest): string | undefined =>
  parsed.kind === "transaction" && parsed.act.party ? parsed.terms.to : undefined;

/** In one sentence. */
export function describeRequest(parsed: ParsedRequest, { t, decimals }: RequestRowContext): string {
  const what = parsed.kind === "unreadable" ? parsed.what : parsed.kind;
  if (what === "message") return t("dappConnection:sessionRequest.signMessageDesc");
  if (what === "typedData") return t("dappConnection:sessionRequest.signTypedDataDesc");
  if (what === "other") return t("dappConnection:sessionRequest.signatureRequest");
  if (parsed.kind !== "transaction") {
    return t("dappConnection:sessionRequest.contractInteraction");
  }
  const { act, terms } = parsed;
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

const flattenFields = (fields: readonly ShownField[], depth = 0): RequestRow[] =>
  fields.flatMap(({ name, value, fields: inner }) => [
    { label: name, value: value ?? "", depth, isAddress: /^0x[0-9a-f]{40}$/i.test(value ?? "") },
    ...flattenFields(inner ?? [], depth + 1),
  ]);

function feeRows(
  { gasPrice, maxFeePerGas }: TransactionRequest,
  { t, chainId, maxFee }: RequestRowContext,
): RequestRow[] {
  const rows: RequestRow[] = [];
  const price = gasPrice ?? maxFeePerGas;
  if (price !== undefined) {
    rows.push({ label: t("own:connect.gasPrice"), value: `${formatGwei(price)} Gwei` });
  }
  if (typeof maxFee === "string") rows.push({ label: "", value: maxFee, isStatus: true });
  else if (maxFee !== undefined) {
    const value = `${formatEther(maxFee)} ${coinOf(chainId)}`;
    rows.push({ label: t("own:connect.mostFee"), value });
  }
  return rows;
}

function amountOf(units: bigint, { t, decimals }: RequestRowContext): string {
  if (units >= UNLIMITED) return t("own:connect.unlimited");
  return decimals === undefined
    ? t("own:connect.inBaseUnits", { amount: String(units) })
    : fromBaseUnits(units, decimals);
}

export function rowsOf(parsed: ParsedRequest, rowContext: RequestRowContext): RequestRow[] {
  const { t, chainId } = rowContext;
  switch (parsed.kind) {
    case "message":
      return [{ label: t("own:connect.message"), value: parsed.text }];
    case "typedData":
      return [
        { label: t("own:connect.domain"), value: "" },
        ...flattenFields(parsed.domain, 1),
        { label: parsed.data.primaryType, value: "" },
        ...flattenFields(parsed.message, 1),
      ];
    case "transaction": {
      const { act, terms } = parsed;
      const rows: RequestRow[] = [];
      if (act.party) {
        const label = act.kind === "approval" ? "own:connect.spender" : "own:connect.recipient";
        rows.push({ label: t(label), value: act.party, isAddress: true });
        rows.push({ label: t("own:connect.amount"), value: amountOf(act.units, rowContext) });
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
      rows.push(...feeRows(terms, rowContext));
      // The wallet can't tell what this call does, so it at least shows all of the data.
      if (!isPayee && !act.party)
        rows.push({ label: t("own:connect.callData"), value: terms.data });
      return rows;
    }
    default:
      return [];
  }
}
