import { z } from "zod";
import { deviceKey } from "../mainChain/deviceKeys";
import { findNetwork, networkOfApp } from "../mainChain/networks";
import type { Call, ServiceContext } from "../service";

const requestSchema = z.object({ deviceId: z.string().min(1), appId: z.string().min(1) });

/** Issues the device keys. Requests without a network in their path are assigned one by their app ID. */
export function keyRequest({ route }: ServiceContext) {
  const answer = ({ body, params }: Call) => {
    const { deviceId, appId } = requestSchema.parse(body);
    const network = params.network ? findNetwork(params.network) : networkOfApp(appId);
    return { payload: deviceKey(network, deviceId) };
  };
  route("POST /v1/json-rpc/onboarding", answer);
  route("POST /net/:network/legacy/v1/json-rpc/onboarding", answer);
  route("POST /net/:network/node/v1/json-rpc/onboarding", answer);
}
