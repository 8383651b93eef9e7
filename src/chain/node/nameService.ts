// The name service keeps the short address of every full one, and knows whose a transaction's inputs and
// outputs are. It takes the device key, like the node itself.
import { readAnswer } from "@/base/answers/readAnswer";
import { record, text, type ReadBy } from "@/base/answers/readers";
import type { NetworkMode } from "@/base/config/networkModes";
import { legacyNodeClient } from "./legacyNodeClient";

const answer = record({}, { payload: record({}, { short_address: text }) });
type NameAnswer = ReadBy<typeof answer>;

export const registerKelvAddress = async (
  body: { kelv_address: string },
  baseURL: string,
  networkMode?: NetworkMode,
): Promise<NameAnswer> =>
  readAnswer(
    answer,
    (await legacyNodeClient.post("/register", body, { baseURL, networkMode })) ?? {},
  );

export const getAddressByFingerprint = async (
  fingerprint: string,
  baseURL: string,
  networkMode?: NetworkMode,
): Promise<NameAnswer> => {
  const path = `/query/${encodeURIComponent(fingerprint)}?include_kelv_address=true`;
  return readAnswer(answer, (await legacyNodeClient.get(path, { baseURL, networkMode })) ?? {});
};
