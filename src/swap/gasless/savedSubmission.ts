// The signed deposit for the swap relay, saved on the device before it's submitted. If its approval has to be signed
// again, the same signature is submitted once more.
import type { NetworkMode } from "@/base/config/networkModes";
import { gaslessSubmissionOrigin } from "@/otherassets/relays/saved/submissionOrigin";
import {
  gaslessSubmissionKey,
  removeGaslessSubmission,
  saveGaslessSubmission,
  type SubmissionKey,
} from "@/otherassets/relays/saved/submissionStore";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import { NOT_SAVED_CODE } from "./errorCodes";

export type SwapGaslessSavedSubmission = { gasless: SwapGaslessDetail; signature: string };

type Place = {
  networkMode: NetworkMode;
  network: string | undefined;
  wallet: string;
  swapId: string;
};

export const swapSubmissionOrigin = (networkMode: NetworkMode): string =>
  gaslessSubmissionOrigin("swap", networkMode);

/** `origin` is the relay's URL. */
export const swapSubmissionKey = (
  { networkMode, network = "", wallet, swapId }: Place,
  origin: string,
) =>
  gaslessSubmissionKey<SwapGaslessSavedSubmission>(
    "swap",
    networkMode,
    network,
    wallet,
    swapId,
    origin,
  );

export const saveSwapSubmission = (
  key: SubmissionKey<SwapGaslessSavedSubmission>,
  submission: SwapGaslessSavedSubmission,
): Promise<void> =>
  saveGaslessSubmission(key, submission).catch(() => {
    throw new Error(NOT_SAVED_CODE);
  });

export const removeSwapSubmission = (place: Place): Promise<void> =>
  removeGaslessSubmission(swapSubmissionKey(place, swapSubmissionOrigin(place.networkMode)));
