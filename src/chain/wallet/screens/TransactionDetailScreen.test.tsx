/*
 * Checks that the detail screen recovers by itself when its first requests fail. A mined payment
 * on the local network is opened while the transaction and name queries answer with errors, and
 * the test waits for the address without pressing anything.
 */
import { screen } from "@testing-library/react";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { queryClient } from "@/base/query/queryClient";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { openScreens } from "../../../../tools/test/openScreens";
import { TransactionDetailScreen } from "./TransactionDetailScreen";

const net = localNetwork();

test("if a transaction's details and addresses fail to load, they're refetched automatically", async () => {
  const ada = await createTestAccount();
  const { shortAddress } = ada;
  makeCurrent(ada);
  const { txid } = net.mainChain.pay({ to: shortAddress, amount: "5" });
  net.mainChain.mine();
  // Makes intervals run a hundred times faster.
  const begin = setInterval;
  // Calls the saved original; calling `setInterval` here would make the mock call itself without
  // end.
  jest.spyOn(globalThis, "setInterval").mockImplementation((run, ms = 0) => begin(run, ms / 100));
  queryClient.setQueryDefaults([QUERY_KEYS.CHAIN_TRANSACTION_HISTORY], { retryDelay: 1 });
  // Four failures are queued, so the fifth call is the first to succeed, which is why exactly five
  // are expected below.
  net.next({ method: "kelvsn_chainTransactionView", status: 503, times: 4 });
  net.next({ path: "/nns/v1/query", status: 503, times: 6 });

  const params = { txsId: txid, blockHeight: 2, amountDisplay: "+5.00", nvt: null };
  openScreens({ transactionDetail: TransactionDetailScreen }, [
    { name: "transactionDetail", params },
  ]);
  // This text needs both the transaction and the address lookup to have succeeded.
  await screen.findByText(truncateWalletAddress(shortAddress, 20, 8));
  expect(net.calls({ method: "kelvsn_chainTransactionView" })).toHaveLength(5);
});
