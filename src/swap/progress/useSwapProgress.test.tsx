import { renderHook, waitFor } from "@testing-library/react";
import { QueryProvider } from "@/base/query/QueryProvider";
import { deriveWallets } from "@/otherassets/derived/deriveWallets";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, openAccount } from "../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { useSwapProgress } from "./useSwapProgress";

const net = localNetwork();

test.each(["native", "gasless_v2"] as const)(
  "a balance that nobody could read holds up no deposit (%s)",
  async (gas) => {
    jest.spyOn(console, "warn").mockReturnValue();
    await loadMainNetConfig();
    const account = await openAccount();
    makeCurrent(account);
    const { networks } = await deriveWallets(account.mnemonic.join(" "), "MAIN_NET");
    const wallets = { type: 0, networkMode: "MAIN_NET", networks };
    useOtherAssetsStore.getState().upsertAccount("Ada", wallets);
    const wallet = networks.ethereum!.address;
    const { id: swapId } = await net.swapRelay.create({
      wallet,
      account: account.shortAddress,
      gas,
    });
    net.next({ method: "eth_getBalance", status: 503, times: 100 });
    net.next({ method: "eth_call", status: 503, times: 100 });

    const terms = { path: "first", fee: "500000" } as const;
    const transferGasless = gas === "gasless_v2" ? terms : undefined;
    const { result } = renderHook(() => useSwapProgress({ swapId, transferGasless }, false), {
      wrapper: QueryProvider,
    });
    await waitFor(
      () => expect(result.current).toMatchObject({ isUnpaid: true, isFeeLoading: false }),
      { timeout: 4000 },
    );
    expect(result.current.verdict).toEqual({ mayPay: true });
  },
);
