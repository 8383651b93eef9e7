import { act, renderHook, waitFor } from "@testing-library/react";
import { HttpError } from "@/base/http/httpError";
import { QueryProvider } from "@/base/query/QueryProvider";
import {
  makeCurrent,
  createTestAccount,
  createLegacyTestAccount,
} from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { useLegacyTransfer } from "./useLegacyTransfer";

const net = localNetwork();
const TRANSFER = "kelvsn_userTransferToSingleRecipient";
const rpcError = { code: -32009, message: "Insufficient spendable balance." };
const stop = () => {
  throw new Error("order changed");
};
const beUnreachable = () => {
  throw new HttpError("ERR_NETWORK", "Network Error");
};

test.each<[string, object | undefined, object, string[], number]>([
  ["a success", undefined, {}, ["submitted with its hash"], 1],
  ["a lost response", { drop: true }, {}, ["unknown"], 1],
  ["a response without a txid", { body: { result: {} } }, {}, ["unknown"], 0],
  ["a refusal", { rpcError }, {}, ["never sent", "submitted with its hash"], 1],
  ["a failed check", undefined, { onBeforeSend: stop }, [], 0],
  ["a failure to save it", undefined, { save: stop }, ["never sent", "never sent"], 0],
  ["a check that couldn't reach its service", undefined, { onBeforeSend: beUnreachable }, [], 0],
  [
    "a failure to reach the service that saves it",
    undefined,
    { save: beUnreachable },
    ["never sent", "never sent"],
    0,
  ],
])(
  "a legacy account never makes the same payment twice, even if the user presses twice and tries again after %s",
  async (_, fault, { save = () => undefined, ...checks }: { save?: () => void }, told, paid) => {
    const payer = await createLegacyTestAccount();
    const { shortAddress: recipient } = await createTestAccount("Bo");
    makeCurrent(payer);
    const heard: string[] = [];
    const ended = jest.fn();
    const { result } = renderHook(
      () =>
        useLegacyTransfer({
          ...checks,
          onSuccess: ended,
          onError: ended,
          recorder: {
            save,
            settle: (txid, outcome) =>
              void heard.push(txid?.length === 64 ? `${outcome} with its hash` : outcome),
          },
        }),
      { wrapper: QueryProvider },
    );
    const press = async () => {
      ended.mockClear();
      act(() => {
        for (let i = 0; i < 2; i += 1) {
          result.current.trigger({ recipient, amount: "15000000", fee: "1000000" });
        }
      });
      await waitFor(() => expect(ended).toHaveBeenCalledTimes(1));
    };
    if (fault) net.next({ method: TRANSFER, ...fault });
    await press();
    await waitFor(() => expect(result.current.isOutcomeUnknown).toBe(told[0] === "unknown"));
    await press();
    expect(heard).toEqual(told);
    const arrived = net.mainChain.payments({ address: recipient });
    expect(arrived.filter(({ amount }) => amount === "15000000")).toHaveLength(paid);
  },
);
