import type { NetworkMode } from "@/base/config/networkModes";
import {
  createSwapRelayClient,
  createTransferGaslessClient,
  createTronGaslessClient,
} from "../../endpoints/serviceClients";

const CLIENTS = {
  transfer: createTransferGaslessClient,
  swap: createSwapRelayClient,
  tron: createTronGaslessClient,
};

/** The relay's current URL. Empty if none is configured. */
export const gaslessSubmissionOrigin = (
  kind: keyof typeof CLIENTS,
  networkMode: NetworkMode,
): string => CLIENTS[kind](networkMode).baseURL ?? "";
