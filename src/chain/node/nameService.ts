// The name service keeps the short address of every full one, and knows whose a transaction's inputs and
// outputs are. It takes the device key, like the node itself.
import * as z from "zod/mini";
import type { NetworkMode } from "@/app/base/config/networkModes";
import { readAnswer } from "@/app/base/http/readAnswer";
import { textOrNone } from "./answers";
import { legacyNodeClient } from "./legacyNodeClient";

const answer = z.object({ payload: z.nullish(z.object({ short_address: textOrNone })) });
export type NameAnswer = z.output<typeof answer>;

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
