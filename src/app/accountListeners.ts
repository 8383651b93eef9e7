import { plainPaymentsListener } from "@/chain/payment/usePlainPaymentStore";
import { outputsListener } from "@/chain/utxo/outputsListener";
import { transferGaslessListener } from "@/otherassets/relays/jobs/useTransferGaslessFlowStore";
import { otherAssetsListener } from "@/otherassets/store/otherAssetsListener";
import { secretsListener } from "@/security/vault/deleteAccountSecrets";
import type { AccountListener } from "@/user/accounts/accountListeners";
import { queryCacheListener } from "@/user/accounts/queryCacheListener";
import { vexaListener } from "@/user/layer2/useVexaStore";

/** In this order: an account's keys are found by its entries in the stores that come after them. */
export const ACCOUNT_LISTENERS: readonly AccountListener[] = [
  secretsListener,
  vexaListener,
  otherAssetsListener,
  transferGaslessListener,
  outputsListener,
  plainPaymentsListener,
  queryCacheListener,
];
