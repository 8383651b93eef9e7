// Another device with the same phrase may have paid an order. This one's records know nothing of it, and the order's
// service may count it minutes later: only the chain tells at once.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { withTimeout } from "@/base/async/withTimeout";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { MAX_CLOCK_DIFFERENCE_MS, MAX_READ_MS } from "@/chain/tokens/paidElsewhere";
import { fromBaseUnits } from "../../assets/units";
import { chainModuleOf } from "../../chainModules";
import type { OtherAssetsHistoryRow } from "../../chains/historyRow";

/**
 * Of a payment that goes out again: whether it is through already, maybe by one of these transactions. Then it can't pay
 * anew. Never rejects.
 */
export type HasPaid = (txIds: readonly string[]) => boolean | Promise<boolean>;

/** An order's payment that is about to go out. */
type Payment = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  from: string;
  to: string;
  /** Of the token; a coin has none. */
  contract: string | undefined;
  /** In base units. */
  amount: bigint;
  hasPaid?: HasPaid;
};

type PaidOrder = {
  /** In ms. */
  createdAt: number | undefined;
  /** What its service has received so far, in the payment's base units. */
  counted?: bigint;
};

/** Nothing when the chain can't tell in time. */
async function readTransfers(
  { networkMode, network, contract: contractAddress }: Payment,
  address: string,
  transferType: OtherAssetsHistoryRow["transferType"],
): Promise<OtherAssetsHistoryRow[] | undefined> {
  const read = async () => {
    const history = await chainModuleOf(network).history();
    return history.readTransfers?.({ networkMode, address, transferType, contractAddress });
  };
  return withTimeout(MAX_READ_MS, read(), "The chain is slow to tell").catch(() => undefined);
}

const amountOf = ({ value }: OtherAssetsHistoryRow): bigint => BigInt(fromBaseUnits(value, 0));

/**
 * Begins to read what the wallet has sent; the order can be read meanwhile. Resolves to whether the wallet has paid just
 * this since the order was made, by another payment, and to false when nobody can tell. Never rejects.
 */
export function createPaidCheck(payment: Payment): (order: PaidOrder) => Promise<boolean> {
  const { from, to, amount, hasPaid } = payment;
  const sending = readTransfers(payment, from, "send");

  return async ({ createdAt, counted = 0n }) => {
    if (createdAt === undefined) return false;
    // The address may have served an earlier order.
    const isForOrder = (row: OtherAssetsHistoryRow) =>
      isSameAddress(row.to ?? "", to) &&
      Date.parse(row.blockTimestamp ?? "") >= createdAt - MAX_CLOCK_DIFFERENCE_MS;

    const sent = (await sending)?.filter(isForOrder) ?? [];
    const equal = sent.filter((row) => amountOf(row) === amount);
    if (equal.length === 0) return false;
    if (counted > 0n) {
      // It may be an earlier part of just this amount, which is counted. Then nothing else has arrived.
      const received = await readTransfers(payment, to, "receive");
      const arrived = received?.filter(isForOrder).reduce((sum, row) => sum + amountOf(row), 0n);
      if (arrived !== undefined && arrived < counted + amount) return false;
    }
    return !(await hasPaid?.(equal.map(({ txId }) => txId)));
  };
}
