import { act, renderHook, waitFor } from "@testing-library/react";
import { QueryProvider } from "@/base/query/QueryProvider";
import { storage } from "@/base/storage/storage";
import { setAccountFollowers } from "@/user/accounts/accountFollowers";
import { useUserStore } from "@/user/accounts/useUserStore";
import { makeCurrent, openAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { AlreadyPaid } from "./makeSignSend";
import { useMakeSignSendSequence } from "./useMakeSignSendSequence";
import type * as StoreModule from "./usePlainPaymentStore";
import {
  forgetPlainPayment,
  plainPaymentsFollower,
  usePlainPaymentStore,
} from "./usePlainPaymentStore";

const net = localNetwork();
const SEND = "kelvsnp_txSend";
const VIEW = "kelvsnp_transactionView";
const lost = { method: SEND, drop: true };
const heldUp = { method: SEND, status: 502 };

const kept = () => usePlainPaymentStore.getState().payments;

beforeEach(async () => {
  jest.spyOn(console, "error").mockImplementation(() => undefined);
  await usePlainPaymentStore.persist.whenLoaded();
  usePlainPaymentStore.setState({ payments: [] });
});
afterEach(() => jest.restoreAllMocks());

async function wallet() {
  const payer = await openAccount();
  const { shortAddress: recipient } = await openAccount("Bo");
  makeCurrent(payer);
  const recipients = [{ amount: "15000000", recipient }];
  return {
    payer,
    /** A summary opened anew. Each press ends with what the user is told. */
    open: (more: { memo?: string; fee?: string } = {}) => {
      const onError = jest.fn();
      const { result } = renderHook(() => useMakeSignSendSequence({ onError }), {
        wrapper: QueryProvider,
      });
      return async () => {
        onError.mockClear();
        const request = { fee: "200000", recipients, ...more };
        const run = () => result.current.triggerAsync(request).catch(() => undefined);
        const paid = await act(run);
        const [failure, isOpen] = (onError.mock.calls[0] ?? []) as [unknown, boolean];
        if (paid) return `paid for ${paid.signed.fee?.subUnits}`;
        if (failure instanceof AlreadyPaid) return `warned, ${result.current.apiState}`;
        return isOpen ? "open" : "failed";
      };
    },
    arrived: () =>
      net.mainChain.payments({ address: recipient }).filter(({ amount }) => amount === "15000000")
        .length,
  };
}

test("who pays the same again without having seen the first succeed is warned, and then pays", async () => {
  const { open, arrived } = await wallet();
  net.next(lost);
  expect(await open()()).toBe("open");
  const press = open({ memo: "" });
  expect([await press(), arrived()]).toEqual(["warned, IDLE", 1]);
  expect([await press(), arrived()]).toEqual(["paid for 200000", 2]);
});
