import { CHAIN_ID_THRESHOLD, MAXIMUM_NETWORK } from "@/base/config/constants";
import type { CustomizedNetwork } from "@/base/config/networkModes";
import { checkValidNnsUrl } from "@/base/http/customNetwork";
import { chainStatus } from "@/chain/node/chainStatus";
import { useUserStore } from "@/user/accounts/useUserStore";
import type { NetworkProblems } from "./newNetwork";

/** Either the form has to change, or the node did not do. */
type AddNetworkResult =
  | { kind: "added" }
  | { kind: "problem"; problems: NetworkProblems }
  | { kind: "refused" };

const isNameTaken = (name: string) =>
  useUserStore.getState().customizedNetworks.some((network) => network.name === name);

const REFUSED: AddNetworkResult = { kind: "refused" };
const NAME_TAKEN: AddNetworkResult = {
  kind: "problem",
  problems: { name: "settings:networkNameAlreadyExists" },
};

type Options = {
  /** Its name service has answered as it should; the node comes next. */
  onProbeNode: () => void;
  /** Aborted when the user has left: then nothing is taken in. */
  signal: AbortSignal;
};

/** Takes in a network whose services answer as they should. */
export async function addNetwork(
  network: CustomizedNetwork,
  { onProbeNode, signal }: Options,
): Promise<AddNetworkResult> {
  if (isNameTaken(network.name)) return NAME_TAKEN;
  if (!(await checkValidNnsUrl(network))) {
    return { kind: "problem", problems: { nnsUrl: "settings:newNetwork.invalidNNSEndpoint" } };
  }
  if (signal.aborted) return REFUSED;
  onProbeNode();
  let chainId: number | undefined;
  try {
    ({ chainId } = await chainStatus(network));
  } catch {
    return REFUSED;
  }
  if (signal.aborted || (chainId !== undefined && chainId > CHAIN_ID_THRESHOLD)) return REFUSED;
  // The list may have changed during the two requests.
  if (isNameTaken(network.name)) return NAME_TAKEN;
  if (useUserStore.getState().customizedNetworks.length >= MAXIMUM_NETWORK) return REFUSED;
  useUserStore.getState().addCustomizedNetwork(network);
  return { kind: "added" };
}
