import { createHash } from "node:crypto";
import { z } from "zod";
import type { Desk } from "../service";

const request = z.object({ deviceId: z.string().min(1), appId: z.string().min(1) });

/** Gives out the API tokens of all networks; a device that asks again gets the same one. */
export function keyRequest({ route }: Desk) {
  route("POST /v1/json-rpc/onboarding", ({ body }) => {
    const { deviceId, appId } = request.parse(body);
    return { payload: createHash("sha256").update(`${appId}:${deviceId}`).digest("hex") };
  });
}
