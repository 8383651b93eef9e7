// The name service finds the short address for a full one, and for the fingerprints in a transaction's inputs and
// outputs. Like the node, it needs the device key.
import { parseResponse } from "@/base/validation/parseResponse";
import { record, text, type Infer } from "@/base/validation/schemas";
import type { NetworkMode } from "@/base/config/networkModes";
import { legacyNodeClient } from "./legacyNodeClient";

const nameResponseSchema = record({}, { payload: record({}, { short_address: text }) });
type NameResponse = Infer<typeof nameResponseSchema>;

export const registerKelvAddress = async (
  body: { kelv_address: string },
  baseURL: string,
  networkMode?: NetworkMode,
): Promise<NameResponse> =>
  parseResponse(
    nameResponseSchema,
    (await legacyNodeClient.post("/register", body, { baseURL, networkMode })) ?? {},
  );

export const getAddressByFingerprint = async (
  fingerprint: string,
  baseURL: string,
  networkMode?: NetworkMode,
): Promise<NameResponse> => {
  const path = `/query/${encodeURIComponent(fingerprint)}?include_kelv_address=true`;
  return parseResponse(
    nameResponseSchema,
    (await legacyNodeClient.get(path, { baseURL, networkMode })) ?? {},
  );
};
