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

const warnOnFailure = createErrorLogger("transfer-gasless:api");

const CHAINS: readonly string[] = ["bsc", "ethereum"] satisfies TransferGaslessChain[];

/** Entries of what the wallet can't send are left out; any other has to be whole. */
function supportedAssetSchema(entry: unknown): TransferGaslessAsset | undefined {
  const { chain, symbol, gas_payment_methods: methods } = Object(entry) as TransferGaslessAsset;
  const token = transferGaslessTokenForSymbol(symbol);
  // A fault of one entry is a fault of the relay: what else it says could not be trusted.
  if (!Array.isArray(methods)) throw new Error("An asset of the relay names no way to pay");
  return token && CHAINS.includes(chain) && methods.includes(token)
    ? transferGaslessAssetSchema(entry)
    : undefined;
}

export const getTransferSupportedOtherAssets = (
  networkMode: NetworkMode,
): Promise<TransferGaslessAsset[]> =>
  warnOnFailure(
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
  warnOnFailure(
    "GET /eligibility",
    createTransferGaslessClient(networkMode)
      .get("/eligibility", { params: { chain, token, from_address: fromAddress } })
      .then(({ data }) => parseResponse(transferGaslessEligibilitySchema, data)),
  );

/** The relay takes a body once for each key, however often it comes. */
export const submitTransferGasless = (
  networkMode: NetworkMode,
  idempotencyKey: string,
  body: TransferGaslessSubmitBody,
): Promise<{ transfer_id: string }> =>
  warnOnFailure(
    "POST /transfers",
    createTransferGaslessClient(networkMode)
      .post("/transfers", body, { headers: { "Idempotency-Key": idempotencyKey } })
      .then(({ data }) => parseResponse(record({ transfer_id: nonEmptyText }), data)),
  );

const pathOf = (transferId: string) => `/transfers/${encodeURIComponent(transferId)}`;

/** An answer about another transfer is none. */
export const getTransferGaslessStatus = (
  networkMode: NetworkMode,
  transferId: string,
): Promise<TransferGaslessStatusRecord> =>
  warnOnFailure(
    "GET /transfers/:transfer_id",
    createTransferGaslessClient(networkMode)
      .get(pathOf(transferId))
      .then(({ data }) => {
        const status = parseResponse(transferGaslessStatusSchema, data);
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
