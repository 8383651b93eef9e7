// The keys that devices get for the single-account interface and the name service. A key is only valid on one network:
// the others respond with 401, and the wallet requests a new one.
import { createHash } from "node:crypto";
import { type Call, Reply } from "../service";
import type { NetworkName } from "./networks";

const digest = (text: string) => createHash("sha256").update(text).digest("hex").slice(0, 32);
const checksumOf = (network: NetworkName, device: string) => digest(`${network}:${device}`);

/** The same device always gets the same key. */
export function deviceKey(network: NetworkName, deviceId: string): string {
  const device = digest(deviceId);
  return device + checksumOf(network, device);
}

export const authTokenOf = ({ headers }: Call): string =>
  /^Token (.+)$/.exec(headers.authorization ?? "")?.[1] ?? "";

export function checkDeviceKey(call: Call, network: NetworkName): void {
  const key = authTokenOf(call);
  if (key.slice(32) !== checksumOf(network, key.slice(0, 32))) {
    throw new Reply(401, { error: "This is no device key of this network." });
  }
}
