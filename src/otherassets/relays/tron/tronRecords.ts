/** Amounts in USDT's base units, as decimal text. */
export type TronForwardRequest = {
  from: string;
  to: string;
  /** The recipient's amount and the fee. */
  amount: string;
  fee: string;
  nonce: string;
  /** In Unix seconds. */
  deadline: string;
};

export type SignedTronForwardRequest = {
  /** What is signed, as a digest. The relay knows the request by it. */
  id: string;
  request: TronForwardRequest;
  signature: string;
};

export type SignedTronApprove = { txId: string; rawDataHex: string; signature: string };
