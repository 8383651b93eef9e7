import { readAnswer } from "@/base/answers/readAnswer";
import { filledText, listOrNull, record } from "@/base/answers/readers";
import type { NetworkMode } from "@/base/config/networkModes";
import { createErrorLogger } from "@/base/http/warnedAs";
import { createTransferGaslessClient } from "../../endpoints/serviceClients";
import { transferGaslessTokenForSymbol } from "./transferPath";
import {
  transferGaslessAsset,
  transferGaslessEligibility,
  transferGaslessStatusRecord,
  type TransferGaslessAsset,
  type TransferGaslessChain,
  type TransferGaslessEligibility,
  type TransferGaslessStatusRecord,
  type TransferGaslessSubmitBody,
  type TransferGaslessToken,
} from "./transferRecords";

const warned = createErrorLogger("transfer-gasless:api");

const CHAINS: readonly string[] = ["bsc", "ethereum"] satisfies TransferGaslessChain[];

/** Entries of what the wallet can't send are left out; any other has to be whole. */
function supportedAsset(entry: unknown): TransferGaslessAsset | undefined {
  const { chain, symbol, gas_payment_methods: methods } = Object(entry) as TransferGaslessAsset;
  const token = transferGaslessTokenForSymbol(symbol);
  // A fault of one entry is a fault of the relay: what else it says could not be trusted.
  if (!Array.isArray(methods)) throw new Error("An asset of the relay names no way to pay");
  return token && CHAINS.includes(chain) && methods.includes(token)
    ? transferGaslessAsset(entry)
    : undefined;
}

export const getTransferSupportedOtherAssets = (
  networkMode: NetworkMode,
): Promise<TransferGaslessAsset[]> =>
  warned(
    "GET /assets",
    (async () => {
      const { data } = await createTransferGaslessClient(networkMode).get("/assets");
      const list = record({ supported_other_assets: listOrNull(supportedAsset) });
      return readAnswer(list, data).supported_other_assets;
    })(),
  );

export type EligibilityQuestion = {
  chain: TransferGaslessChain;
  token?: TransferGaslessToken;
  fromAddress: string;
};

export const getTransferGaslessEligibility = (
  networkMode: NetworkMode,
  { chain, token = "usdt", fromAddress }: EligibilityQuestion,
): Promise<TransferGaslessEligibility> =>
  warned(
    "GET /eligibility",
    createTransferGaslessClient(networkMode)
      .get("/eligibility", { params: { chain, token, from_address: fromAddress } })
      .then(({ data }) => readAnswer(transferGaslessEligibility, data)),
  );

/** The relay takes a body once for each key, however often it comes. */
export const submitTransferGasless = (
  networkMode: NetworkMode,
  idempotencyKey: string,
  body: TransferGaslessSubmitBody,
): Promise<{ transfer_id: string }> =>
  warned(
    "POST /transfers",
    createTransferGaslessClient(networkMode)
      .post("/transfers", body, { headers: { "Idempotency-Key": idempotencyKey } })
      .then(({ data }) => readAnswer(record({ transfer_id: filledText }), data)),
  );

const pathOf = (transferId: string) => `/transfers/${encodeURIComponent(transferId)}`;

/** An answer about another transfer is none. */
export const getTransferGaslessStatus = (
  networkMode: NetworkMode,
  transferId: string,
): Promise<TransferGaslessStatusRecord> =>
  warned(
    "GET /transfers/:transfer_id",
    createTransferGaslessClient(networkMode)
      .get(pathOf(transferId))
      .then(({ data }) => {
        const status = readAnswer(transferGaslessStatusRecord, data);
        if (status.transfer_id !== transferId) throw new Error("TRANSFER_STATUS_ID_MISMATCH");
        return status;
      }),
  );

/** Replaces the approval of a transfer that waits for it. No new transfer comes of it. */
export async function recoverTransferGaslessApproval(
  networkMode: NetworkMode,
  transferId: string,
  {
    signature,
    approval_transactions,
  }: Pick<TransferGaslessSubmitBody, "signature" | "approval_transactions">,
): Promise<unknown> {
  const { data } = await createTransferGaslessClient(networkMode).post(
    `${pathOf(transferId)}/approval-signature`,
    { signature, approval_transactions },
  );
  return data;
}
