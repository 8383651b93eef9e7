import { act, renderHook, waitFor } from "@testing-library/react";
import { QueryProvider } from "@/base/query/QueryProvider";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { useFeeEstimate } from "./useFeeEstimate";
import type { RelayRecords } from "./useRelayRecords";
import { useTransferDraft } from "./useTransferDraft";

const net = localNetwork();
const FROM = "bc1qrcl29p79agjrjnd2quk2s9u9jypu4lr3p7cjle";
const TO = "bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4";

test('a second press on "Max" before the fee has loaded starts a new estimate', async () => {
  await loadMainNetConfig();
  net.bitcoin.pay({ to: FROM, amount: "500000" });
  const account = { name: "Ada", networkMode: "MAIN_NET" };
  useUserStore.setState({ accounts: [account], activeUser: "Ada" } as never);
  const btc = { balance: "500000", decimals: 8, standard: "", symbol: "BTC" };
  const bitcoin = { network: "bitcoin", address: FROM, assets: { btc } };
  useOtherAssetsStore.setState({
    accounts: { Ada: { type: 0, networkMode: "MAIN_NET", networks: { bitcoin } } },
  } as never);

  const opened = {
    defaultAssetSymbol: "BTC",
    defaultNetwork: "bitcoin",
    defaultAddress: TO,
    defaultAmount: "0.004",
  } as const;
  const { result, rerender } = renderHook(
    ({ isPaused }) => useFeeEstimate(useTransferDraft(opened), {} as RelayRecords, isPaused),
    { wrapper: QueryProvider, initialProps: { isPaused: false } },
  );
  net.next({ path: "/utxo", delay: 1000 });
  await waitFor(() => expect(net.calls({ path: "/utxo" })).toHaveLength(1));
  act(() => result.current.drop());
  rerender({ isPaused: true });
  rerender({ isPaused: false });
  await waitFor(() => expect(result.current.fee).toBeDefined());
});
