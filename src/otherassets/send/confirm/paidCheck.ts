// Another device with the same recovery phrase may have paid an order already. This device has no record of that, and
// the order's service may take minutes to count the payment. Only the chain shows it immediately.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { withTimeout } from "@/base/async/withTimeout";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { MAX_CLOCK_DIFFERENCE_MS, MAX_READ_MS } from "@/chain/tokens/paidElsewhere";
import { fromBaseUnits } from "../../assets/units";
import { chainModuleOf } from "../../chainModules";
import type { OtherAssetsHistoryRow } from "../../chains/historyRow";

/**
 * Whether this payment itself has already gone through, in an earlier attempt. Sending it again is then harmless, since
 * the chain accepts it only once. `txIds` are the transactions that may be this payment. Never rejects.
 */
export type HasPaid = (txIds: readonly string[]) => boolean | Promise<boolean>;

/** A payment for an order, before it's sent. */
type Payment = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  from: string;
  to: string;
  /** The token's contract address. Undefined for a coin. */
  contract: string | undefined;
  /** In base units. */
  amount: bigint;
  hasPaid?: HasPaid;
};

type OrderToCheck = {
  /** In ms. */
  createdAt: number | undefined;
  /** How much the order's service has counted so far, in the payment's base units. */
  counted?: bigint;
};

/** Undefined if the transfers can't be read in time. */
async function readTransfers(
  { networkMode, network, contract: contractAddress }: Payment,
  address: string,
  transferType: OtherAssetsHistoryRow["transferType"],
): Promise<OtherAssetsHistoryRow[] | undefined> {
  const read = async () => {
    const history = await chainModuleOf(network).history();
    return history.readTransfers?.({ networkMode, address, transferType, contractAddress });
  };
  return withTimeout(MAX_READ_MS, read(), "The chain didn't respond in time").catch(
    () => undefined,
  );
}

/** Leaves out transfers that have failed. If that can't be checked, they stay. */
async function withoutFailed(
  rows: readonly OtherAssetsHistoryRow[],
  { networkMode, network }: Payment,
): Promise<OtherAssetsHistoryRow[]> {
  const check = async (row: OtherAssetsHistoryRow) =>
    (await chainModuleOf(network).history()).hasFailed?.(networkMode, row);
  const failed = await Promise.all(
    rows.map((row) =>
      withTimeout(MAX_READ_MS, check(row), "The chain didn't respond in time").catch(() => false),
    ),
  );
  return rows.filter((_, index) => !failed[index]);
}

const amountOf = ({ value }: OtherAssetsHistoryRow): bigint => BigInt(fromBaseUnits(value, 0));

/**
 * Starts to read the wallet's transfers, so that the caller can fetch the order in the meantime. The returned function
 * resolves to whether another payment of this amount has paid the order since it was created. It resolves to false if
 * the wallet's transfers can't be read, and never rejects.
 */
export function createPaidCheck(payment: Payment): (order: OrderToCheck) => Promise<boolean> {
  const { from, to, amount, hasPaid } = payment;
  const sending = readTransfers(payment, from, "send");

  return async ({ createdAt, counted = 0n }) => {
    if (createdAt === undefined) return false;
    // The same address may have been used for an earlier order.
    const isForOrder = (row: OtherAssetsHistoryRow) =>
      isSameAddress(row.to ?? "", to) &&
      Date.parse(row.blockTimestamp ?? "") >= createdAt - MAX_CLOCK_DIFFERENCE_MS;

    const forOrder = async (rows: readonly OtherAssetsHistoryRow[] | undefined) =>
      rows && withoutFailed(rows.filter(isForOrder), payment);

    const sent = await forOrder(await sending);
    const equal = sent?.filter((row) => amountOf(row) === amount) ?? [];
    if (equal.length === 0) return false;
    if (counted > 0n) {
      // The transfer may be an earlier partial payment of the same amount, which the service has already counted. If
      // so, the address hasn't received more than the counted amount.
      const received = await forOrder(await readTransfers(payment, to, "receive"));
      const arrived = received?.reduce((sum, row) => sum + amountOf(row), 0n);
      if (arrived !== undefined && arrived < counted + amount) return false;
    }
    return !(await hasPaid?.(equal.map(({ txId }) => txId)));
  };
}
