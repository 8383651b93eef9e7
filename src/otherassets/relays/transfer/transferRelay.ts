import { parseResponse } from "@/base/validation/parseResponse";
import { nonEmptyText, nullableListOf, record } from "@/base/validation/schemas";
import type { NetworkMode } from "@/base/config/networkModes";
import { createErrorLogger } from "@/base/http/createErrorLogger";
import { createTransferGaslessClient } from "../../endpoints/serviceClients";
import { transferGaslessTokenForSymbol } from "./transferPath";
import {
  transferGaslessAssetSchema,
  transferGaslessEligibilitySchema,
  transferGaslessStatusSchema,
  type TransferGaslessAsset,
  type TransferGaslessChain,
  type TransferGaslessEligibility,
  type TransferGaslessStatusRecord,
  type TransferGaslessSubmitBody,
  type TransferGaslessToken,
} from "./transferRecords";

const withErrorLog = createErrorLogger("transfer-gasless:api");

const CHAINS: readonly string[] = ["bsc", "ethereum"] satisfies TransferGaslessChain[];

/** Skips assets that the wallet can't send, and incomplete ones. */
function supportedAssetSchema(entry: unknown): TransferGaslessAsset | undefined {
  const { chain, symbol, gas_payment_methods: methods } = Object(entry) as TransferGaslessAsset;
  const token = transferGaslessTokenForSymbol(symbol);
  // Without this field, the response is so broken that the rest of the list can't be trusted either.
  if (!Array.isArray(methods)) throw new Error("One of the relay's assets has no payment methods");
  return token && CHAINS.includes(chain) && methods.includes(token)
    ? transferGaslessAssetSchema(entry)
    : undefined;
}

export const getTransferSupportedOtherAssets = (
  networkMode: NetworkMode,
): Promise<TransferGaslessAsset[]> =>
  withErrorLog(
    "GET /assets",
    (async () => {
      const { data } = await createTransferGaslessClient(networkMode).get("/assets");
      const listSchema = record({ supported_other_assets: nullableListOf(supportedAssetSchema) });
      return parseResponse(listSchema, data).supported_other_assets;
    })(),
  );

export type EligibilityParams = {
  chain: TransferGaslessChain;
  token?: TransferGaslessToken;
  fromAddress: string;
};

export const getTransferGaslessEligibility = (
  networkMode: NetworkMode,
  { chain, token = "usdt", fromAddress }: EligibilityParams,
): Promise<TransferGaslessEligibility> =>
  withErrorLog(
    "GET /eligibility",
    createTransferGaslessClient(networkMode)
      .get("/eligibility", { params: { chain, token, from_address: fromAddress } })
      .then(({ data }) => parseResponse(transferGaslessEligibilitySchema, data)),
  );

/** The relay creates only one transfer per idempotency key, however often it's posted. */
export const submitTransferGasless = (
  networkMode: NetworkMode,
  idempotencyKey: string,
  body: TransferGaslessSubmitBody,
): Promise<{ transfer_id: string }> =>
  withErrorLog(
    "POST /transfers",
    createTransferGaslessClient(networkMode)
      .post("/transfers", body, { headers: { "Idempotency-Key": idempotencyKey } })
      .then(({ data }) => parseResponse(record({ transfer_id: nonEmptyText }), data)),
  );

const pathOf = (transferId: string) => `/transfers/${encodeURIComponent(transferId)}`;

/** Rejects if the response is about another transfer. */
export const getTransferGaslessStatus = (
  networkMode: NetworkMode,
  transferId: string,
): Promise<TransferGaslessStatusRecord> =>
  withErrorLog(
    "GET /transfers/:transfer_id",
    createTransferGaslessClient(networkMode)
      .get(pathOf(transferId))
      .then(({ data }) => {
        const status = parseResponse(transferGaslessStatusSchema, data);
        if (status.transfer_id !== transferId) throw new Error("TRANSFER_STATUS_ID_MISMATCH");
        return status;
      }),
  );

/** Sends a new approval for a transfer that can't continue without it. This doesn't create another transfer. */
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
