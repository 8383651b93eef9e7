import { plainPaymentsFollower } from "@/chain/payment/usePlainPaymentStore";
import { outputsFollower } from "@/chain/utxo/outputsFollower";
import { transferGaslessFollower } from "@/otherassets/relays/jobs/useTransferGaslessFlowStore";
import { otherAssetsFollower } from "@/otherassets/store/otherAssetsFollower";
import { secretsFollower } from "@/security/vault/deleteAccountSecrets";
import type { AccountFollower } from "@/user/accounts/accountFollowers";
import { cachedAnswersFollower } from "@/user/accounts/cachedAnswersFollower";
import { vexaFollower } from "@/user/layer2/useVexaStore";

/** In this order: an account's keys are found by its entries in the stores that come after them. */
export const ACCOUNT_FOLLOWERS: readonly AccountFollower[] = [
  secretsFollower,
  vexaFollower,
  otherAssetsFollower,
  transferGaslessFollower,
  outputsFollower,
  plainPaymentsFollower,
  cachedAnswersFollower,
];
