import { Reply } from "../service";

type Network = {
  /** The digits that tell this network's addresses from others'. */
  prefix: { legacy: string; own: string };
  chainId: number;
  /** What the wallet tells when it asks for a key of this network. */
  appId?: string;
};

/** Each has a ledger of its own. The third is for those who add a network by hand; its addresses look like main's. */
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

/** An id that neither built-in network uses belongs to the one that somebody added. */
export const networkOfApp = (appId: string): NetworkName =>
  networkNames.find((name) => (NETWORKS[name] as Network).appId === appId) ?? "third";
