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
import { PreviousStepPendingError, NO_CONTRACT, WriteError } from "../write/writeErrors";
import { bridgeFlows, type EarnAccount } from "../write/writeNote";
import {
  type BridgeOrderRecord,
  contractStatusToOrderStatus,
  depositDeadlineOf,
  mayContinue,
} from "./order";
import { useBridgeOrdersStore } from "./useBridgeOrdersStore";

const bridgeContractOf = (networkMode: string) => ({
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
    throw new WriteError(`Minimum: ${MIN_BRIDGE_AMOUNT_WKELV} WKELV`);
  }
  const to = norvaneAddress.trim();
  if (!to) throw new WriteError("Norvane destination address required");
  const { networkMode } = account;
  const contract = bridgeContractOf(networkMode);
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
  if (!order) throw new WriteError("Order created but orderId not found in receipt logs.");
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
  if (stateOfFlow(account, bridgeFlows.refund(orderId))) throw new PreviousStepPendingError();
  const order = await readOrder(orderId).catch(() => {
    throw new WriteError(i18n.t("common:networkUnstable"));
  });
  if (!order || !mayContinue(order, false)) return undefined;
  const { wkelvToken: address } = getBridgeV2Addresses(account.networkMode);
  const amount = parseEther(order.amount);
  if (address) {
    const client = createVexaClient(account.networkMode);
    const balance = await readTokenBalance(client, address, account.address as Hex);
    if (balance < amount) {
      const currentBalance = bn(formatEther(balance)).toFixed(6);
      throw new WriteError(
        `Insufficient WKELV balance. Need ${order.amount} WKELV, have ${currentBalance}.`,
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
    endsAt: depositDeadlineOf(order),
  });
  return transactionHash;
}

export async function refundOrder(account: EarnAccount, write: Write, orderId: string) {
  // A deposit that is signed later would reach the order after its end.
  if (stateOfFlow(account, bridgeFlows.deposit(orderId)) === "signing")
    throw new PreviousStepPendingError();
  await write({
    step: "refund",
    ...bridgeContractOf(account.networkMode),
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
  const { address, abi } = bridgeContractOf(networkMode);
  if (!address) throw new WriteError(NO_CONTRACT);
  const order = await client.readContract({
    address,
    abi,
    functionName: "getOrder",
    args: [BigInt(orderId)],
  });
  return contractStatusToOrderStatus(order[7]);
}
