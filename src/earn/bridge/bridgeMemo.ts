// The memo that tells the bridge what a KELV payment is for: a fixed header, followed by JSON.
import { bytesToBase64 } from "@/base/encoding/base64";

export const MEMO_HEADER = Uint8Array.from([0x00, 0x10, 0x01, 0x9c, 0x0b, 0xe6, 0xff, 0xff]);

type Deposit = {
  /** The payer's address on the Norvane chain. */
  from?: string;
  /** The bridge's treasury. */
  to?: string;
  /** The address on the layer-2 chain that receives the WKELV. */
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

/** Unlike the header in `base/memo`, this one isn't calculated from the JSON. */
export const encodeMemoToBase64 = (payload: object): string =>
  bytesToBase64(
    Uint8Array.from([...MEMO_HEADER, ...new TextEncoder().encode(JSON.stringify(payload))]),
  );

export const createBridgeMemo = (deposit: Deposit): string =>
  encodeMemoToBase64(buildMemoPayload(deposit));
