// Another device with the same recovery phrase may have paid an order in a token. This one's records know nothing of it,
// and the order's service may count it minutes later: only the chain tells at once. The account's history names no
// recipient, but the outputs of its transfers do.
import { bn } from "@/base/amounts/decimal";
import { createSingleFlight } from "@/base/async/singleFlight";
import { withTimeout } from "@/base/async/withTimeout";
import type { ByName } from "@/base/collections/entriesByName";
import { ITEMS_PER_PAGE } from "@/base/config/constants";
import { toDate } from "@/base/dates/txDateTime";
import { getBaseURLRegisterAddressByNetworkMode } from "@/base/network/endpoints";
import { areAddressesEqual } from "@/contacts/addressRules";
import { accountNetworkMode, isDAZAccount, type DAZAccount } from "@/user/accounts/account";
import { currentAccount, useUserStore } from "@/user/accounts/useUserStore";
import { accountParams } from "../node/dazAccount";
import { getDAZTransactionHistory, type DAZHistoryRow } from "../node/dazHistory";
import { NEWEST_PAGE } from "../node/historyPaging";
import { getAddressByFingerprint } from "../node/nameService";
import {
  getChainMempool,
  getChainTransactionHistoryDetail,
  type ChainTransaction,
} from "../node/publicChain";

type PaidOrder = {
  /** Of the token. */
  identifier: string;
  /** In the token's sub-units. */
  amount: string;
  recipient: string;
  /** In ms; 0 or missing where nobody can tell. */
  createdAt: number | undefined;
  /** What this device has paid for such orders: two equal ones may have the same address. */
  ownRecords: { getState: () => { payments: ByName<{ txHash?: string }> } };
};

/** So long a payment waits for what the chain tells of others. */
export const MAX_READ_MS = 5000;
/**
 * The order's service and the chain have clocks of their own, and a block bears the time at which it was begun. So soon
 * after a payment no service has counted it and made the next order at the same address.
 */
export const MAX_CLOCK_DIFFERENCE_MS = 15_000;

/** As soon as one is true the others aren't waited for; those that fail tell nothing. */
const isAnyTrue = (answers: readonly Promise<boolean>[]): Promise<boolean> =>
  new Promise((resolve) => {
    const settled = answers.map(async (answer) => {
      if (await answer.catch(() => false)) resolve(true);
    });
    void Promise.all(settled).then(() => resolve(false));
  });

/** Of the newest ones: the account's transfers that may have paid the order. */
async function fetchCandidates(
  { identifier: nvtIdentifier, amount, createdAt = 0, ownRecords }: PaidOrder,
  account: DAZAccount,
): Promise<string[]> {
  const page = { nvtIdentifier, limit: ITEMS_PER_PAGE, pivotBlockHeight: NEWEST_PAGE };
  const { transactions } = await getDAZTransactionHistory(
    { ...accountParams(account), ...page },
    accountNetworkMode(account),
  );
  const own = new Set(Object.values(ownRecords.getState().payments).map(({ txHash }) => txHash));
  const earliest = createdAt - MAX_CLOCK_DIFFERENCE_MS;
  const mayHavePaid = ({ txId, timestamp, nvt }: DAZHistoryRow) =>
    !own.has(txId) &&
    // What came back is change. A network fee that was paid in the token went out, too.
    bn(nvt?.sendAmount).minus(bn(nvt?.recvAmount)).gte(amount) &&
    (toDate(timestamp)?.getTime() ?? earliest) >= earliest;
  return transactions.filter(mayHavePaid).map(({ txId }) => txId);
}

async function hasPayment(order: PaidOrder, account: DAZAccount): Promise<boolean> {
  const txids = await fetchCandidates(order, account);
  if (txids.length === 0) return false;

  const networkMode = accountNetworkMode(account);
  const { customizedNetworks } = useUserStore.getState();
  const baseURL = getBaseURLRegisterAddressByNetworkMode(networkMode, customizedNetworks);
  // The change of all transfers is one owner's.
  const fetchOnce = createSingleFlight<boolean>();
  const isRecipient = (fingerprint: string) =>
    fetchOnce(fingerprint, async () => {
      const { payload } = await getAddressByFingerprint(fingerprint, baseURL, networkMode);
      return areAddressesEqual(payload?.short_address ?? "", order.recipient, "KELV");
    });
  const hasPaid = ({ output }: Pick<ChainTransaction, "output">) =>
    isAnyTrue(output.flatMap(({ fingerprint }) => (fingerprint ? isRecipient(fingerprint) : [])));

  const isPaidInMempool = async () => {
    const { transactions } = await getChainMempool(networkMode);
    return isAnyTrue(transactions.filter(({ txid }) => txids.includes(txid)).map(hasPaid));
  };
  const isPaidBy = async (txid: string) =>
    hasPaid(await getChainTransactionHistoryDetail({ txid }, networkMode));
  // The chain's view may not know yet what waits for a block.
  return isAnyTrue([isPaidInMempool(), ...txids.map(isPaidBy)]);
}

/**
 * Whether the current account has paid the order since it was made, without this device. False when nobody can tell.
 * Never rejects.
 */
export async function isPaidElsewhere(order: PaidOrder): Promise<boolean> {
  const account = currentAccount();
  if (!order.createdAt || !account || !isDAZAccount(account)) return false;
  const search = hasPayment(order, account);
  return withTimeout(MAX_READ_MS, search, "The chain is slow to tell").catch(() => false);
}
