// Tells the bridge what a payment in KELV is for: JSON behind a header that is always the same, whatever its length.
import { bytesToBase64 } from "@/base/encoding/base64";

export const MEMO_HEADER = Uint8Array.from([0x00, 0x10, 0x01, 0x9c, 0x0b, 0xe6, 0xff, 0xff]);

type Deposit = {
  /** Who pays, on the main chain. */
  from?: string;
  /** The bridge's treasury. */
  to?: string;
  /** Who gets the wrapped KELV, on the layer-2 chain. */
  recipient?: string;
  /** In coins, as typed. */
  value?: string;
};

export const buildMemoPayload = ({ from, to, recipient, value }: Deposit) => ({
  protocol: "Norvane",
  action: "deposit",
  from,
  to,
  recipient,
  value,
});

/** The app's other memos have a header that is worked out: this one never is. */
export const encodeMemoToBase64 = (payload: object): string =>
  bytesToBase64(
    Uint8Array.from([...MEMO_HEADER, ...new TextEncoder().encode(JSON.stringify(payload))]),
  );

export const createBridgeMemo = (deposit: Deposit): string =>
  encodeMemoToBase64(buildMemoPayload(deposit));
