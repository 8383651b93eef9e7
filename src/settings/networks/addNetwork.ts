import { CHAIN_ID_THRESHOLD, MAXIMUM_NETWORK } from "@/base/config/constants";
import type { CustomizedNetwork } from "@/base/config/networkModes";
import { checkValidNnsUrl } from "@/base/http/customNetwork";
import { chainStatus } from "@/chain/node/chainStatus";
import { useUserStore } from "@/user/accounts/useUserStore";
import type { NetworkProblems } from "./newNetwork";

/** "problem" means that the form needs changes, "rejected" that the network can't be added. */
type AddNetworkResult =
  | { kind: "added" }
  | { kind: "problem"; problems: NetworkProblems }
  | { kind: "rejected" };

const isNameTaken = (name: string) =>
  useUserStore.getState().customizedNetworks.some((network) => network.name === name);

const REJECTED: AddNetworkResult = { kind: "rejected" };
const NAME_TAKEN: AddNetworkResult = {
  kind: "problem",
  problems: { name: "settings:networkNameAlreadyExists" },
};

type Options = {
  /** Called after the name service has passed its check, before the node is checked. */
  onProbeNode: () => void;
  /** Aborted if the user leaves. In that case, the network isn't added. */
  signal: AbortSignal;
};

/** Adds a network if its services respond correctly. */
export async function addNetwork(
  network: CustomizedNetwork,
  { onProbeNode, signal }: Options,
): Promise<AddNetworkResult> {
  if (isNameTaken(network.name)) return NAME_TAKEN;
  if (!(await checkValidNnsUrl(network))) {
    return { kind: "problem", problems: { nnsUrl: "settings:newNetwork.invalidNNSEndpoint" } };
  }
  if (signal.aborted) return REJECTED;
  onProbeNode();
  let chainId: number | undefined;
  try {
    ({ chainId } = await chainStatus(network));
  } catch {
    return REJECTED;
  }
  if (signal.aborted || (chainId !== undefined && chainId > CHAIN_ID_THRESHOLD)) return REJECTED;
  // The list may have changed while the services were being checked.
  if (isNameTaken(network.name)) return NAME_TAKEN;
  if (useUserStore.getState().customizedNetworks.length >= MAXIMUM_NETWORK) return REJECTED;
  useUserStore.getState().addCustomizedNetwork(network);
  return { kind: "added" };
}
