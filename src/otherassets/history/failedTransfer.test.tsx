import { QueryClientProvider } from "@tanstack/react-query";
import { render, screen, waitFor } from "@testing-library/react";
import { queryClient } from "@/base/query/queryClient";
import { ScreenInUse } from "@/ui/navigation/screenUse";
import { useUserStore } from "@/user/accounts/useUserStore";
import { friend, sender } from "../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { getContractAddressByAssetId } from "../assets/tokenContracts";
import { getAlchemyAssetTransfers } from "../chains/evm/evmHistory";
import { sendEVMTransaction } from "../chains/evm/evmTransfers";
import { getEVMGasPrice } from "../chains/evm/evmReads";
import { otherAssetsSection } from "../endpoints/urls";
import { createPaidCheck } from "../send/confirm/paidCheck";
import { OtherAssetsTransactionHistoryItem } from "./OtherAssetsTransactionHistoryItem";

jest.mock("@react-navigation/native", () => ({ useNavigation: () => ({}) }));

const net = localNetwork();

test("if a payment in ETH has failed, its row says so, and only then can its order be paid again", async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  await loadMainNetConfig();
  net.evmNodes.change({ welcomeCoins: false });
  await net.evmNodes.pay({ to: sender, amount: String(10n ** 18n) });
  useUserStore.setState({ currentAccountNetworkMode: "MAIN_NET" });
  const section = otherAssetsSection();
  const payment = {
    network: "ethereum",
    // A token's contract accepts no coins.
    to: getContractAddressByAssetId("MAIN_NET", "usdc-erc20", section)!,
    amount: 5n,
  } as const;
  const fees = { ...(await getEVMGasPrice("MAIN_NET", "ethereum")), estimatedGas: 50_000n };
  for (const to of [friend, payment.to]) {
    await sendEVMTransaction("MAIN_NET", { ...payment, to, ...fees, privateKey: "11".repeat(32) });
  }

  const [row] = await getAlchemyAssetTransfers("MAIN_NET", {
    network: "ethereum",
    address: sender,
    fromBlock: "0x0",
    category: ["external"],
    skipTo: true,
  });
  const rowIn = (isInUse: boolean) => (
    <QueryClientProvider client={queryClient}>
      <ScreenInUse value={isInUse}>
        <OtherAssetsTransactionHistoryItem transaction={row!} />
      </ScreenInUse>
    </QueryClientProvider>
  );
  // The first receipt can't be read, so the row is checked again when the user returns to the screen.
  const receipt = { method: "eth_getTransactionReceipt" };
  net.next({ ...receipt, status: 503, times: 2 });
  const { rerender } = render(rowIn(true));
  await waitFor(() => expect(net.calls(receipt)).toHaveLength(2));
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(screen.queryByText("Failed")).toBeNull();
  rerender(rowIn(false));
  rerender(rowIn(true));
  expect(await screen.findByText("Failed")).toBeTruthy();

  const order = { networkMode: "MAIN_NET", from: sender, contract: undefined, ...payment };
  const isPaid = () => createPaidCheck(order)({ createdAt: 0 });
  expect(await isPaid()).toBe(false);
  // Without the receipt, paying again could be a mistake.
  net.next({ method: "eth_getTransactionReceipt", status: 503, times: 2 });
  expect(await isPaid()).toBe(true);
  expect(await createPaidCheck({ ...order, to: friend })({ createdAt: 0 })).toBe(true);
});
