// Finds out whether another device with the same recovery phrase has already paid an order in a token. This device has
// no record of such a payment, and the order's service may take minutes to count it, but the chain shows it
// immediately. The account's history doesn't name the recipients of its transfers, but their outputs do.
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

type OrderToCheck = {
  /** Identifies the token. */
  identifier: string;
  /** In the token's sub-units. */
  amount: string;
  recipient: string;
  /** In ms. 0 or undefined if unknown. */
  createdAt: number | undefined;
  /**
   * This device's own payments for such orders. They don't count, since they may have paid another order with the same
   * amount and address.
   */
  ownRecords: { getState: () => { payments: ByName<{ txHash?: string }> } };
};

/** The longest that a payment waits for this check. */
export const MAX_READ_MS = 5000;
/**
 * A payment may seem to be this much older than its order: the order's service and the chain have separate clocks, and
 * a block's timestamp is the time when work on it began. Such a payment can't be for an earlier order at the same
 * address, since no service counts a payment and creates the next order this quickly.
 */
export const MAX_CLOCK_DIFFERENCE_MS = 15_000;

/** Resolves to true as soon as one promise does, without waiting for the others. A rejected promise counts as false. */
const isAnyTrue = (answers: readonly Promise<boolean>[]): Promise<boolean> =>
  new Promise((resolve) => {
    const settled = answers.map(async (answer) => {
      if (await answer.catch(() => false)) resolve(true);
    });
    void Promise.all(settled).then(() => resolve(false));
  });

/** The IDs of the account's recent transfers that may have paid the order. */
async function fetchCandidates(
  { identifier: nvtIdentifier, amount, createdAt = 0, ownRecords }: OrderToCheck,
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
    // What the account got back is change. The rest may include a network fee paid in the token.
    bn(nvt?.sendAmount).minus(bn(nvt?.recvAmount)).gte(amount) &&
    (toDate(timestamp)?.getTime() ?? earliest) >= earliest;
  return transactions.filter(mayHavePaid).map(({ txId }) => txId);
}

async function hasPayment(order: OrderToCheck, account: DAZAccount): Promise<boolean> {
  const txids = await fetchCandidates(order, account);
  if (txids.length === 0) return false;

  const networkMode = accountNetworkMode(account);
  const { customizedNetworks } = useUserStore.getState();
  const baseURL = getBaseURLRegisterAddressByNetworkMode(networkMode, customizedNetworks);
  // All change goes to the same address, so transfers share the lookup of its fingerprint.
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
  // The mempool is checked as well, since the chain may not find a transaction by its ID until it's mined.
  return isAnyTrue([isPaidInMempool(), ...txids.map(isPaidBy)]);
}

/**
 * Whether the current account has paid the order since it was created, but not from this device. False if that can't be
 * determined. Never rejects.
 */
export async function isPaidElsewhere(order: OrderToCheck): Promise<boolean> {
  const account = currentAccount();
  if (!order.createdAt || !account || !isDAZAccount(account)) return false;
  const search = hasPayment(order, account);
  return withTimeout(MAX_READ_MS, search, "The chain didn't respond in time").catch(() => false);
}
