// The bridge's contract on the layer-2 chain. Load this module only where it is called: the chain's library is large.
import { formatEther, type Hex, parseEther, type PublicClient } from "viem";
import { bn } from "@/base/amounts/decimal";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { bridgeUsesTimeoutParam, getBridgeV2Addresses } from "../contracts/addresses";
import { BridgeV2Abi } from "../contracts/bridgeAbi";
import { getOrderTimeoutSecs, MIN_BRIDGE_AMOUNT_WKELV } from "../contracts/terms";
import { WKelvAbi } from "../contracts/tokenAbis";
import { i18n } from "@/i18n/i18n";
import { readTokenBalance } from "../wallet/tokenBalance";
import { stateOfFlow, type Write } from "../write/contractWrite";
import { FlowUnderWay, NO_CONTRACT, WriteFailure } from "../write/writeFailure";
import { bridgeFlows, type EarnAccount } from "../write/writeNote";
import {
  type BridgeOrderRecord,
  contractStatusToOrderStatus,
  endOfOrder,
  mayContinue,
} from "./order";
import { useBridgeOrdersStore } from "./useBridgeOrdersStore";

const bridge = (networkMode: string) => ({
  address: getBridgeV2Addresses(networkMode).bridgeContract,
  abi: BridgeV2Abi,
});

/** `amount` in coins. Its deposit is still to be sent. */
export async function createWKELVtoKELVOrder(
  account: EarnAccount,
  write: Write,
  { amount, norvaneAddress }: { amount: string; norvaneAddress: string },
): Promise<BridgeOrderRecord> {
  if (bn(amount).lt(MIN_BRIDGE_AMOUNT_WKELV)) {
    throw new WriteFailure(`Minimum: ${MIN_BRIDGE_AMOUNT_WKELV} WKELV`);
  }
  const to = norvaneAddress.trim();
  if (!to) throw new WriteFailure("Norvane destination address required");
  const { networkMode } = account;
  const contract = bridge(networkMode);
  // On the main net orders have no time-out.
  const timeout = bridgeUsesTimeoutParam(networkMode)
    ? [getOrderTimeoutSecs(bn(amount).toNumber())]
    : [];
  const { transactionHash } = await write({
    step: "createOrder",
    ...contract,
    functionName: "newOrderWKELVtoKELV",
    args: [parseEther(amount), to, ...timeout],
    reverted: "Order creation reverted on-chain (tx {{hash}}).",
    books: { kind: "bridgeOrder", amount, norvaneAddress: to, createdAt: Date.now() },
  });
  // With the receipt its books have come.
  const { orders } = useBridgeOrdersStore.getState();
  const order = orders.find(({ txHash }) => txHash === transactionHash);
  if (!order) throw new WriteFailure("Order created but orderId not found in receipt logs.");
  return order;
}

/** Gives an order as the chain has it now. Rejects when nobody tells. */
export type ReadOrder = (orderId: string) => Promise<BridgeOrderRecord | undefined>;

/** Pays an order on the layer-2 chain. One that is over would keep it: for that nothing is signed, nor given here. */
export async function sendWKELVToDeposit(
  account: EarnAccount,
  write: Write,
  orderId: string,
  readOrder: ReadOrder,
): Promise<string | undefined> {
  if (stateOfFlow(account, bridgeFlows.refund(orderId))) throw new FlowUnderWay();
  const order = await readOrder(orderId).catch(() => {
    throw new WriteFailure(i18n.t("common:networkUnstable"));
  });
  if (!order || !mayContinue(order, false)) return undefined;
  const { wkelvToken: address } = getBridgeV2Addresses(account.networkMode);
  const amount = parseEther(order.amount);
  if (address) {
    const client = createVexaClient(account.networkMode);
    const balance = await readTokenBalance(client, address, account.address as Hex);
    if (balance < amount) {
      const have = bn(formatEther(balance)).toFixed(6);
      throw new WriteFailure(
        `Insufficient WKELV balance. Need ${order.amount} WKELV, have ${have}.`,
      );
    }
  }
  const { transactionHash } = await write({
    step: "transferWKELV",
    address,
    abi: WKelvAbi,
    functionName: "transfer",
    args: [order.depositAddress, amount],
    reverted: "WKELV transfer reverted on-chain (tx {{hash}}). No tokens were moved.",
    books: { kind: "bridgeDeposit", orderId },
    endsAt: endOfOrder(order),
  });
  return transactionHash;
}

export async function refundOrder(account: EarnAccount, write: Write, orderId: string) {
  // A deposit that is signed later would reach the order after its end.
  if (stateOfFlow(account, bridgeFlows.deposit(orderId)) === "signing") throw new FlowUnderWay();
  await write({
    step: "refund",
    ...bridge(account.networkMode),
    functionName: "refund",
    args: [BigInt(orderId)],
    reverted: "Refund reverted on-chain (tx {{hash}}). The order was not cancelled.",
    books: { kind: "bridgeRefund", orderId },
  });
}

/** As the contract has it. Rejects when it doesn't answer. */
export async function readOrderStatus(
  client: PublicClient,
  networkMode: string,
  orderId: string,
): Promise<string> {
  const { address, abi } = bridge(networkMode);
  if (!address) throw new WriteFailure(NO_CONTRACT);
  const order = await client.readContract({
    address,
    abi,
    functionName: "getOrder",
    args: [BigInt(orderId)],
  });
  return contractStatusToOrderStatus(order[7]);
}
