// Parses a DApp's request. The card shows the result, and that same result is signed.
import { bytesToHex, type Hex, hexToBytes, stringToHex } from "viem";
import { isEvmAddress, isSameAddress } from "@/base/addresses/evmAddress";
import { messageOf } from "@/base/errors/messageOf";
import type { Session, SessionRequest } from "../kit/events";
import { actOf, buildTxParams, type TransactionAct, type TransactionRequest } from "./transaction";
import { parseTypedData, type ParsedTypedData } from "./typedData";

export type ParsedRequest = {
  /** The account that the request names, if any. */
  signer?: string;
} & (
  | { kind: "message"; bytes: Hex; text: string }
  | ({ kind: "typedData" } & ParsedTypedData)
  | { kind: "transaction"; needsBroadcast: boolean; terms: TransactionRequest; act: TransactionAct }
  /** It can't be signed. Pressing the card's button shows why. */
  | { kind: "unreadable"; what: "message" | "typedData" | "transaction" | "other"; reason: string }
);

const NEEDS_PASSCODE: Record<ParsedRequest["kind"], boolean> = {
  message: false,
  typedData: true,
  transaction: true,
  // Nothing is signed.
  unreadable: false,
};
export const needsPasscode = ({ kind }: ParsedRequest): boolean => NEEDS_PASSCODE[kind];

/** Includes transactions that can't be read. */
export const isTransaction = (parsed: ParsedRequest): boolean =>
  (parsed.kind === "unreadable" ? parsed.what : parsed.kind) === "transaction";

export const SEND_METHOD = "eth_sendTransaction";

const KINDS = {
  personal_sign: "message",
  eth_sign: "message",
  eth_signTypedData: "typedData",
  eth_signTypedData_v4: "typedData",
  [SEND_METHOD]: "transaction",
  eth_signTransaction: "transaction",
} as const;

/** 0 if the request names no chain. */
export const chainIdOf = ({ params }: SessionRequest): number =>
  Number(String(params.chainId ?? "").split(":")[1]) || 0;

function parseMessage(message: unknown) {
  if (typeof message !== "string")
    throw new Error("The DApp's request is invalid: it doesn't contain a message");
  const isHex = /^0x([0-9a-fA-F]{2})*$/.test(message);
  const bytes = isHex ? (message as Hex) : stringToHex(message);
  try {
    return { bytes, text: new TextDecoder("utf-8", { fatal: true }).decode(hexToBytes(bytes)) };
  } catch {
    return { bytes, text: bytesToHex(hexToBytes(bytes)) };
  }
}

export function parseRequest(
  request: SessionRequest,
  isLayer2: (chainId: number) => boolean,
): ParsedRequest {
  const { method, params } = request.params.request;
  const chainId = chainIdOf(request);
  const [first, second] = (Array.isArray(params) ? params : []) as unknown[];
  const what = Object.hasOwn(KINDS, method) ? KINDS[method as keyof typeof KINDS] : "other";
  const named =
    method === "personal_sign" ? second : what === "transaction" ? fromOf(first) : first;
  const signer = typeof named === "string" && named !== "" ? named : undefined;
  try {
    switch (what) {
      case "message":
        return { kind: what, signer, ...parseMessage(method === "personal_sign" ? first : second) };
      case "typedData":
        return { kind: what, signer, ...parseTypedData(second, chainId) };
      case "transaction": {
        const terms = buildTxParams(first, isLayer2(chainId));
        return {
          kind: what,
          signer,
          needsBroadcast: method === SEND_METHOD,
          terms,
          act: actOf(terms),
        };
      }
      default:
        throw new Error(`Unsupported method: ${method}`);
    }
  } catch (error) {
    return { kind: "unreadable", what, signer, reason: messageOf(error) };
  }
}

const fromOf = (transaction: unknown): unknown => Object(transaction)["from"] as unknown;

/** The addresses in a session's accounts, which look like "eip155:1:0x…". */
export const accountsOf = (session: Session | undefined): string[] => [
  ...new Set(
    (session?.namespaces.eip155?.accounts ?? []).map((account) =>
      account.slice(account.lastIndexOf(":") + 1),
    ),
  ),
];

type Signer =
  | { is: "current" }
  /** The user must switch to this account first. */
  | { is: "another"; address: string }
  /** The request is for an account that isn't part of the session. */
  | { is: "outsider" };

/** A DApp gets signatures only from the account that was connected, even if another one is in use. */
export function signerOf(
  { signer }: Pick<ParsedRequest, "signer">,
  session: Session | undefined,
  current: string | undefined,
): Signer {
  const accounts = accountsOf(session);
  if (signer !== undefined && !accounts.some((account) => isSameAddress(account, signer))) {
    return { is: "outsider" };
  }
  const wanted = signer === undefined ? accounts : [signer];
  if (current !== undefined && wanted.some((account) => isSameAddress(account, current))) {
    return { is: "current" };
  }
  const [address] = wanted;
  return address && isEvmAddress(address) ? { is: "another", address } : { is: "outsider" };
}
