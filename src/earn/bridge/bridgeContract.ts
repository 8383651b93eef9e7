// The bridge's contract on the layer-2 chain. Load this module only where it's needed: it imports viem, which is large.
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

/** `amount` in coins. The deposit is sent separately. */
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
  // On mainnet, the contract takes no timeout.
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
  // `write` resolves only after the new order has been saved.
  const { orders } = useBridgeOrdersStore.getState();
  const order = orders.find(({ txHash }) => txHash === transactionHash);
  if (!order) throw new WriteError("Order created but orderId not found in receipt logs.");
  return order;
}

/** Resolves to the order with its current status. Rejects if the node doesn't respond. */
export type ReadOrder = (orderId: string) => Promise<BridgeOrderRecord | undefined>;

/**
 * Pays an order on the layer-2 chain. If the order no longer accepts a deposit, this signs nothing and returns
 * undefined, since the bridge wouldn't convert the WKELV, and an order that has ended can't return it.
 */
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
  // Otherwise, a deposit that is still being signed could reach the order after its refund and be stuck there.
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

/** The status in the contract. Rejects if the node doesn't respond. */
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
