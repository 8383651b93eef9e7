import { md5 } from "@noble/hashes/legacy.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

type PaymentRequest = { recipient?: unknown; amountOfKelv?: unknown; amountOfGasFee?: unknown };

/** Whether a scanned request has a recipient, an amount, and a fee. The string "0" counts as an amount. */
export const isValidTransactionMemo = ({
  recipient,
  amountOfKelv,
  amountOfGasFee,
}: PaymentRequest): boolean => [recipient, amountOfKelv, amountOfGasFee].every(Boolean);

/** A request can be limited to one sender. It then contains the MD5 hash of that sender's short address. */
export const isValidSenderMd5 = (digest: string, text: string): boolean =>
  bytesToHex(md5(utf8ToBytes(text))) === digest;
