// Updates the wallet's stores after a transaction has succeeded. Resolves once they're saved on the device. May run
// twice for the same transaction.
import { type Hex, type TransactionReceipt, zeroHash } from "viem";
import { orderRecord } from "../bridge/order";
import { orderInReceipt } from "../bridge/orderInReceipt";
import { useBridgeOrdersStore } from "../bridge/useBridgeOrdersStore";
import { claimIdIn } from "../liquidity/claimReceipt";
import { useRewardClaimStore } from "../liquidity/useRewardClaimStore";
import { useWrappedCoinStore } from "../staking/useWrappedCoinStore";
import type { EarnAddress, StoreUpdate } from "./writeNote";

const STORES = [useBridgeOrdersStore, useRewardClaimStore, useWrappedCoinStore];

export async function applyStoreUpdate(
  update: StoreUpdate,
  { networkMode, address }: EarnAddress,
  receipt: TransactionReceipt,
): Promise<void> {
  const hash = receipt.transactionHash;
  const owner = { networkMode, address };
  await Promise.all(STORES.map(({ persist }) => persist.whenLoaded()));
  switch (update.kind) {
    case "bridgeOrder": {
      const { orders, addOrder } = useBridgeOrdersStore.getState();
      if (orders.some(({ txHash }) => txHash === hash)) return useBridgeOrdersStore.persist.flush();
      const made = await orderInReceipt(networkMode, receipt);
      if (!made) return undefined;
      const { amount, norvaneAddress, createdAt } = update;
      const order = { ...made, direction: "WKELV_TO_KELV", amount, norvaneAddress } as const;
      addOrder(orderRecord(order, { vexaAddress: address, networkMode }, createdAt));
      return useBridgeOrdersStore.persist.flush();
    }
    case "bridgeDeposit": {
      useBridgeOrdersStore.getState().markDepositSent(update.orderId, address, networkMode, hash);
      return useBridgeOrdersStore.persist.flush();
    }
    case "bridgeRefund": {
      // Otherwise, the order would ask for a deposit until its status is read from the chain again.
      const { updateOrderStatus } = useBridgeOrdersStore.getState();
      updateOrderStatus(update.orderId, address, networkMode, "refunded");
      return useBridgeOrdersStore.persist.flush();
    }
    case "wrapped":
    case "stakedWrapped": {
      const amount = BigInt(update.amount) * (update.kind === "wrapped" ? 1n : -1n);
      useWrappedCoinStore.getState().add(owner, amount, hash);
      return useWrappedCoinStore.persist.flush();
    }
    case "rewardClaim": {
      const orderId: Hex = claimIdIn(receipt) ?? zeroHash;
      if (orderId === zeroHash) return undefined;
      const claim = { ...owner, poolId: update.poolId, orderId, hash };
      useRewardClaimStore.getState().save(claim);
      return useRewardClaimStore.persist.flush();
    }
    case "rewardPaid": {
      useRewardClaimStore.getState().remove({ ...owner, orderId: update.claimId });
      return useRewardClaimStore.persist.flush();
    }
  }
}
