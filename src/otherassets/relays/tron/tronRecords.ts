/** Amounts are in USDT's base units, as decimal strings. */
export type TronForwardRequest = {
  from: string;
  to: string;
  /** The recipient's amount plus the fee. */
  amount: string;
  fee: string;
  nonce: string;
  /** In Unix seconds. */
  deadline: string;
};

export type SignedTronForwardRequest = {
  /** The digest that is signed. The relay uses it as the request's ID. */
  id: string;
  request: TronForwardRequest;
  signature: string;
};

export type SignedTronApprove = { txId: string; rawDataHex: string; signature: string };
