// The form for adding a network. The wallet sends recovery phrases to the node entered here, so the connection must be
// encrypted. Plain http is only allowed for machines on the user's own network.
import { REGEX_NETWORK_NAME } from "@/base/config/constants";
import type { CustomizedNetwork } from "@/base/config/networkModes";
import { isValidUrl } from "@/base/network/urls";
import type { TextKey } from "@/i18n/keys";
import { appOrigin } from "@/platform/appOrigin";

export type NetworkField = keyof CustomizedNetwork;
export type NetworkProblems = Partial<Record<NetworkField, TextKey>>;

export const NETWORK_FIELDS = ["name", "appID", "rpcUrl", "nnsUrl", "explorerUrl"] as const;

export const EMPTY_NETWORK: CustomizedNetwork = {
  name: "",
  appID: "",
  rpcUrl: "",
  nnsUrl: "",
  explorerUrl: "",
};

/** Applied while the user types. A single space at the end stays, so that another word can follow. */
const cleanName = (typed: string): string =>
  typed
    .replace(REGEX_NETWORK_NAME, "")
    .replace(/ {2,}$/, "")
    .replace(/ {2,}/g, " ")
    .trimStart();

export const cleanNetworkField = (field: NetworkField, typed: string): string =>
  field === "name" ? cleanName(typed) : typed.trim();

const PRIVATE_IP = /^(127|10|192\.168|172\.(1[6-9]|2\d|3[01]))(\.\d+)+$/;

function isOwnMachine(hostname: string, isInstalled: boolean): boolean {
  if (hostname === "localhost" || hostname.endsWith(".local")) return true;
  // An installed app can only use plain http for host names that its package lists, which can't include ranges of IP
  // addresses.
  return !isInstalled && /^\d+(\.\d+){3}$/.test(hostname) && PRIVATE_IP.test(hostname);
}

export function isSafeServiceUrl(text: string, isInstalled = appOrigin === undefined): boolean {
  if (!isValidUrl(text)) return false;
  const { protocol, hostname } = new URL(text);
  return protocol === "https:" || (protocol === "http:" && isOwnMachine(hostname, isInstalled));
}

const NOT_SAFE: NetworkProblems = {
  rpcUrl: "settings:newNetwork.invalidRPCUrl",
  nnsUrl: "settings:newNetwork.invalidNNSUrl",
  explorerUrl: "settings:newNetwork.invalidExplorerUrl",
};

export function problemOf(field: NetworkField, value: string): TextKey | undefined {
  if (value === "") return "settings:newNetwork.emptyField";
  const notSafe = NOT_SAFE[field];
  return notSafe && !isSafeServiceUrl(value) ? notSafe : undefined;
}

export function problemsOf(network: CustomizedNetwork): NetworkProblems {
  const problems = NETWORK_FIELDS.map(
    (field) => [field, problemOf(field, network[field])] as const,
  );
  return Object.fromEntries(problems.filter(([, problem]) => problem));
}
