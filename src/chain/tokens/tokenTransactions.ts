// The four kinds of transactions with user tokens. The node makes them, and they're signed and sent like any other
// payment.
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { fieldsOf } from "@/base/validation/fieldsOf";
import {
  anything,
  nonEmptyText,
  record,
  strictListOf,
  type Schema,
} from "@/base/validation/schemas";
import type { NetworkMode } from "@/base/config/networkModes";
import type { AccountParams } from "../node/dazAccount";
import type { UnsignedTransaction, Recipient, Utxo, UtxoPolicy } from "../node/dazTransaction";
import {
  KELV_METHODS,
  NVT_UTXO_POLICY_AUTO,
  SNP_TRANSACTION_DATA_FORMAT,
  type KelvMethod,
} from "../node/methods";
import { callNode } from "../node/nodeClient";

/** The two extra fields are needed for signing, and must stay as the node returned them. */
export type UnsignedTokenTransaction = UnsignedTransaction & {
  unsignedTransactionNvtWitnessData?: string;
  /** The sponsor's consent to pay the network fee. */
  sponsorBinding?: unknown;
};

/** `changeAddress`: the account's own short address. */
type MakeParams = AccountParams & { changeAddress: string };

/** Fees are in KELV sub-units. */
type MakeTransferParams = MakeParams & {
  identifier: string;
  recipients: Recipient[];
  minConfirmations?: number;
  /** The bytes in hex. */
  memo?: string;
  /** Neither `fee` nor `gasless` is set when the account merges its own outputs. */
  fee?: string;
  gasless?: true;
  utxoPolicy?: UtxoPolicy;
  /** Exactly these outputs are spent. */
  utxos?: Utxo[];
};

type MakeMintParams = MakeParams & {
  identifier: string;
  recipients: Recipient[];
  minConfirmations?: number;
  fee: string;
};

type MakeBurnParams = MakeParams & {
  identifier: string;
  amount: string;
  minConfirmations?: number;
  fee: string;
};

export type RegisterParams = MakeParams & {
  issuers: string[];
  name: string;
  symbol: string;
  baseUnitName: string;
  subUnitName: string;
  // The node expects these two as JSON numbers.
  unitScale: number;
  /** In sub-units. */
  plannedTotalSupply: number;
  fee: string;
  /** -1 means never. */
  expireBlockHeight: number;
  /** Plain text. */
  memo: string;
  privacyType: "hidden" | "public" | "unlimited";
};

const unsignedFields = {
  unsignedTransactionData: nonEmptyText,
  inputPrivacyLevel: strictListOf(anything, 1),
};
const unsignedTokenTransactionSchema: Schema<UnsignedTokenTransaction> = record(
  { ...unsignedFields, unsignedTransactionNvtWitnessData: nonEmptyText },
  { sponsorBinding: anything },
);

/** `failure` is the error message if the node's response isn't a complete transaction. */
async function make(
  method: KelvMethod,
  params: Record<string, unknown>,
  { reader, failure }: { reader: Schema<UnsignedTokenTransaction>; failure: string },
  networkMode?: NetworkMode,
): Promise<UnsignedTokenTransaction> {
  const unsignedTransactionDataFormat = SNP_TRANSACTION_DATA_FORMAT;
  const transaction = reader(
    await callNode(method, { ...params, unsignedTransactionDataFormat }, networkMode),
  );
  if (!transaction) throw new Error(failure);
  return transaction;
}

export async function makeNVTTransfer(
  { minConfirmations = 0, utxoPolicy = NVT_UTXO_POLICY_AUTO, ...otherParams }: MakeTransferParams,
  networkMode?: NetworkMode,
  errorMessage = "NVT Transfer Make failed",
): Promise<UnsignedTokenTransaction> {
  const params = { ...otherParams, minConfirmations, utxoPolicy };
  const answer = await withLogging(params, () =>
    make(
      KELV_METHODS.kelvsnp_txMakeNVTTransfer,
      params,
      { reader: unsignedTokenTransactionSchema, failure: errorMessage },
      networkMode,
    ),
  );
  if (params.gasless && !answer.sponsorBinding) {
    throw new Error("NVT Transfer Make returned no sponsorBinding");
  }
  return answer;
}

/** Logs how the node responds to transfers. Leaves out full addresses and anything that could be used to move coins. */
async function withLogging(
  params: MakeTransferParams,
  call: () => Promise<UnsignedTokenTransaction>,
): Promise<UnsignedTokenTransaction> {
  const { identifier, privacyLevel, minConfirmations, fee, gasless, memo, utxoPolicy } = params;
  const { changeAddress, recipients, utxos } = params;
  console.log("[NVT] txMakeNVTTransfer request", {
    identifier,
    privacyLevel,
    minConfirmations,
    fee,
    gasless,
    memo,
    utxoPolicy,
    changeAddress: truncateWalletAddress(changeAddress),
    recipients: recipients.map(({ amount, recipient }) => ({
      amount,
      recipient: truncateWalletAddress(recipient),
    })),
    utxos: utxos?.map(({ txid, value }) => ({ txid, value })),
  });
  const startedAt = Date.now();
  try {
    const answer = await call();
    const inputs = answer.inputPrivacyLevel.length;
    console.log("[NVT] txMakeNVTTransfer response", { ms: Date.now() - startedAt, inputs });
    return answer;
  } catch (error) {
    const { name, code, message, status } = fieldsOf(error);
    const ms = Date.now() - startedAt;
    console.warn("[NVT] txMakeNVTTransfer failed", { ms, name, code, message, status });
    throw error;
  }
}

export const makeNVTMint = (
  { minConfirmations = 0, ...params }: MakeMintParams,
  networkMode?: NetworkMode,
) =>
  make(
    KELV_METHODS.kelvsnp_txMakeNVTMint,
    { ...params, minConfirmations },
    { reader: unsignedTokenTransactionSchema, failure: "NVT Mint Make failed" },
    networkMode,
  );

export const makeNVTBurn = (
  { minConfirmations = 0, ...params }: MakeBurnParams,
  networkMode?: NetworkMode,
) =>
  make(
    KELV_METHODS.kelvsnp_txMakeNVTBurn,
    { ...params, minConfirmations },
    { reader: unsignedTokenTransactionSchema, failure: "NVT Burn Make failed" },
    networkMode,
  );

export const registerNVT = (params: RegisterParams, networkMode?: NetworkMode) =>
  make(
    KELV_METHODS.kelvsnp_txMakeNVTRegister,
    params,
    { reader: record(unsignedFields), failure: "NVT Register failed" },
    networkMode,
  );
