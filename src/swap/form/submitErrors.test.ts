import { HttpError } from "@/base/http/httpError";
import { InvalidResponseError } from "@/base/validation/parseResponse";
import { reachability } from "@/platform/reachability";
import { SwapNvtPaymentError } from "../payment/tokenPaymentRules";
import { SwapCreateTimeoutError } from "../relay/swapRelayClient";
import { mapSwapSubmitError, swapSubmitErrorKey } from "./submitErrors";

const answered = (data: unknown) =>
  new HttpError("ERR_BAD_STATUS", "Answered with status 400", { status: 400, headers: {}, data });
const lost = new HttpError("ERR_NETWORK", "Network Error");
const isConnected = jest.spyOn(reachability, "isConnected").mockReturnValue(true);

test.each([
  [
    "the device couldn't save the payment",
    new SwapNvtPaymentError("storage"),
    "otherAssets:swap.nvtGas.errors.storage",
  ],
  [
    "creating the order took too long",
    new SwapCreateTimeoutError(),
    "trade:form.errors.createTimeout",
  ],
  ["the connection was lost", lost, "trade:form.errors.createTimeout"],
  ["a Wi-Fi's login page responded", new InvalidResponseError(), "trade:form.errors.createTimeout"],
  [
    "nothing was sent",
    new HttpError("ERR_UNSENT", "The service's URL is missing"),
    "common:networkUnstable",
  ],
  [
    "the relay refused",
    answered({ code: "TOO_MANY_OPEN_ORDERS" }),
    "trade:form.errors.tooManyOpenOrders",
  ],
  [
    "the amount is too small",
    answered("amount too small to cover fee"),
    "trade:form.errors.amountBelowSwapFee",
  ],
] as const)(
  "however the network fee is paid, users read the right message if %s",
  (_, error, key) => {
    for (const isGasless of [false, true]) {
      expect(swapSubmitErrorKey(mapSwapSubmitError(error, isGasless))).toBe(key);
    }
  },
);

test("a refusal of the gas payment is reported as one, but only if the fee is paid that way", () => {
  const refusal = answered({ code: "GASLESS_BALANCE_INSUFFICIENT", error: "Top up first" });
  expect(mapSwapSubmitError(refusal, true)).toEqual({
    isGasless: true,
    value: "GASLESS_BALANCE_INSUFFICIENT",
  });
  expect(mapSwapSubmitError(refusal, false)).toEqual({ isGasless: false, value: "Top up first" });
});

test("offline, users aren't told to look for an order that can't exist", () => {
  isConnected.mockReturnValue(false);
  expect(swapSubmitErrorKey(mapSwapSubmitError(lost, false))).toBe("common:networkUnstable");
});
