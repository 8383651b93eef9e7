import { act, waitFor } from "@testing-library/react";
import { onlineManager } from "@tanstack/react-query";
import { toast } from "@/base/toast/toast";
import { ConfirmModalProvider } from "@/ui/confirm/ConfirmModalProvider";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { openScreens } from "../../../tools/test/openScreens";
import { press } from "../../../tools/test/paymentScreens";
import { createTestSwapOrder } from "../../../tools/test/swapOrder";
import { useCancelSwap } from "./useCancelSwap";
import { useDepositRun } from "./useDepositRun";
import { useSwapProgress } from "./useSwapProgress";

const net = localNetwork();

test("canceling a swap while offline fails immediately, and the swap isn't canceled later when the connection returns", async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  jest.spyOn(toast, "show");
  await loadMainNetConfig();
  const { id: swapId } = await createTestSwapOrder(net, { chain: "bsc" });
  let cancel: ReturnType<typeof useCancelSwap> | undefined;
  function Order() {
    const progress = useSwapProgress({ swapId }, false);
    cancel = useCancelSwap(progress, useDepositRun(progress, { swapId }));
    return null;
  }
  openScreens({
    order: () => (
      <ConfirmModalProvider>
        <Order />
      </ConfirmModalProvider>
    ),
  });
  await waitFor(() => expect(cancel?.isAllowed).toBe(true));
  act(() => onlineManager.setOnline(false));
  act(() => void cancel?.ask());
  await press("Cancel swap");
  await waitFor(() => expect(toast.show).toHaveBeenCalledTimes(1));
  expect(cancel?.isCancelling).toBe(false);
  const reads = () => net.calls({ path: `/swap/${swapId}` }).length;
  const before = reads();
  act(() => onlineManager.setOnline(true));
  await waitFor(() => expect(reads()).toBeGreaterThan(before));
  expect(net.calls({ path: "/cancel" })).toHaveLength(0);
});
