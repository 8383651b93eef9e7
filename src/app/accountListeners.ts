import { outputsListener } from "@/chain/utxo/outputsListener";
import { transferGaslessListener } from "@/otherassets/relays/jobs/useTransferGaslessFlowStore";
import { otherAssetsListener } from "@/otherassets/store/otherAssetsListener";
import { secretsListener } from "@/security/vault/deleteAccountSecrets";
import type { AccountListener } from "@/user/accounts/accountListeners";
import { queryCacheListener } from "@/user/accounts/queryCacheListener";
import { vexaListener } from "@/user/layer2/useVexaStore";

/**
 * The order matters: `secretsListener` finds an account's keys through store entries that the listeners after it
 * delete.
 */
export const ACCOUNT_LISTENERS: readonly AccountListener[] = [
  secretsListener,
  vexaListener,
  otherAssetsListener,
  transferGaslessListener,
  outputsListener,
  queryCacheListener,
];
