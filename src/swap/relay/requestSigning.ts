// Signs requests to the swap relay with the key of the user's wallet on the order's chain. Load this module on first
// use, since the library behind it is large.
import { keccak_256 } from "@noble/hashes/sha3.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import type { Hex, LocalAccount } from "viem";
import { serviceNow } from "@/base/http/serviceClock";
import { normalizePrivateKey } from "@/otherassets/chains/privateKey";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import {
  bodyHashHex,
  buildHistorySigMessage,
  buildRequestSigMessage,
  type RequestToSign,
  type AddressType,
  signatureHeader,
} from "./requestMessage";

export type SwapRequestSigner =
  | { addressType: "evm"; account: Pick<LocalAccount, "address" | "signMessage"> }
  | { addressType: "tron"; privateKey: string };

export type SignedSwapRequest = {
  authHeader: string;
  /** Send exactly this string, since it's what was signed. */
  rawBody?: string;
};

const accountOf = (privateKey: string) =>
  evmAccountOf(normalizePrivateKey(privateKey.replace(/^0X/, "0x")));

/** Empty if the key is invalid. */
export function evmAddressOfKey(privateKey: string): string {
  try {
    return accountOf(privateKey).address;
  } catch {
    return "";
  }
}

/** Throws if the key is invalid. On Tron, only signing with it throws. */
export const makeRequestSigner = (isTron: boolean, privateKey: string): SwapRequestSigner =>
  isTron
    ? { addressType: "tron", privateKey }
    : { addressType: "evm", account: accountOf(privateKey) };

/** The message format of TronWeb's `signMessageV2`. */
function signTronText(privateKey: string, text: string): Promise<Hex> {
  const bytes = utf8ToBytes(text);
  const prefix = utf8ToBytes(`\x19TRON Signed Message:\n${bytes.length}`);
  const hash: Hex = `0x${bytesToHex(keccak_256(new Uint8Array([...prefix, ...bytes])))}`;
  return accountOf(privateKey).sign!({ hash });
}

const signText = (signer: SwapRequestSigner, text: string): Promise<Hex> =>
  signer.addressType === "tron"
    ? signTronText(signer.privateKey, text)
    : signer.account.signMessage({ message: text });

/** By the relay's clock, since it rejects signatures that are minutes old or dated in the future. */
const issuedNow = (domain: string): string => new Date(serviceNow(domain)).toISOString();

export async function signSwapRequest(
  signer: SwapRequestSigner,
  request: RequestToSign & { body?: object },
): Promise<SignedSwapRequest> {
  const rawBody = request.body && JSON.stringify(request.body);
  const issuedAt = issuedNow(request.domain);
  const message = buildRequestSigMessage(request, bodyHashHex(rawBody), issuedAt);
  const signature = await signText(signer, message);
  return { authHeader: signatureHeader(signer.addressType, issuedAt, signature), rawBody };
}

/** Authorizes reading one address's history. Several requests can use the same signature. */
export type SwapHistorySignature = { signature: string; issuedAt: string; recipient: string };

async function signHistoryRequest(
  signer: SwapRequestSigner,
  recipient: string,
  domain: string,
): Promise<SwapHistorySignature> {
  const issuedAt = issuedNow(domain);
  const signature = await signText(signer, buildHistorySigMessage(domain, recipient, issuedAt));
  return { signature, issuedAt, recipient };
}

export const signHistoryRequestEVM = (
  account: Pick<LocalAccount, "address" | "signMessage">,
  recipient: string,
  domain: string,
) => signHistoryRequest({ addressType: "evm", account }, recipient, domain);

export const signHistoryRequestTron = (privateKey: string, recipient: string, domain: string) =>
  signHistoryRequest({ addressType: "tron", privateKey }, recipient, domain);

const historyHeader =
  (addressType: AddressType) =>
  ({ issuedAt, signature }: SwapHistorySignature): string =>
    signatureHeader(addressType, issuedAt, signature);

export const buildHistoryAuthHeader = historyHeader("evm");
export const buildTronHistoryAuthHeader = historyHeader("tron");
