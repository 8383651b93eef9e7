import { Reply } from "../service";

type Network = {
  /** What this network's short addresses start with. */
  prefix: { legacy: string; own: string };
  chainId: number;
  /** What the wallet sends when it requests a device key for this network. */
  appId?: string;
};

/** Each has its own ledger. The third is for user-added networks; its addresses look like mainnet's. */
export const NETWORKS = {
  main: { prefix: { legacy: "kel1", own: "kel010" }, chainId: 0, appId: "d41c07ab" },
  test: { prefix: { legacy: "kel3", own: "kel012" }, chainId: 2, appId: "6e0a93f5" },
  third: { prefix: { legacy: "kel1", own: "kel010" }, chainId: 3 },
} satisfies Record<string, Network>;

export type NetworkName = keyof typeof NETWORKS;

export const networkNames = Object.keys(NETWORKS) as NetworkName[];

export function findNetwork(name: string | undefined): NetworkName {
  const found = networkNames.find((known) => known === name);
  if (!found) throw new Reply(404, { error: `There is no network "${name}".` });
  return found;
}

/** An ID that neither built-in network uses belongs to the user-added one. */
export const networkOfApp = (appId: string): NetworkName =>
  networkNames.find((name) => (NETWORKS[name] as Network).appId === appId) ?? "third";
