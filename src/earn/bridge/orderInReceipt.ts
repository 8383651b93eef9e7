import { parseEventLogs, type TransactionReceipt } from "viem";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { BridgeV2Abi } from "../contracts/bridgeAbi";

type OrderOnChain = { orderId: string; depositAddress: string; txHash: string };

/**
 * The order that the bridge's contract created. Undefined if the receipt has none. Rejects if the node doesn't respond.
 */
export async function orderInReceipt(
  networkMode: string,
  { logs, to, transactionHash }: Pick<TransactionReceipt, "logs" | "to" | "transactionHash">,
): Promise<OrderOnChain | undefined> {
  const eventName = "OrderCreatedWKELVtoKELV";
  const [created] = parseEventLogs({ abi: BridgeV2Abi, eventName, logs });
  const orderId = created?.args.orderId;
  if (!orderId || !to) return undefined;
  const depositAddress = await createVexaClient(networkMode).readContract({
    address: to,
    abi: BridgeV2Abi,
    functionName: "computeDepositAddress",
    args: [orderId],
  });
  return { orderId: String(orderId), depositAddress, txHash: transactionHash };
}
