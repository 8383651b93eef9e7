import { md5 } from "@noble/hashes/legacy.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

type PaymentRequest = { recipient?: unknown; amountOfKelv?: unknown; amountOfGasFee?: unknown };

/** Whether a scanned request names a recipient, an amount and a fee. An amount of "0", as text, counts. */
export const isValidTransactionMemo = ({
  recipient,
  amountOfKelv,
  amountOfGasFee,
}: PaymentRequest): boolean => [recipient, amountOfKelv, amountOfGasFee].every(Boolean);

/** A request may be made out for one sender: it then holds the MD5 digest of the sender's short address. */
export const isValidSenderMd5 = (digest: string, text: string): boolean =>
  bytesToHex(md5(utf8ToBytes(text))) === digest;
