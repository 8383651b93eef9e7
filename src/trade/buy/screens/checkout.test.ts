/*
 * Checks how far a checkout gets when a step fails or the account changes along the way. Each case
 * runs the real `checkout` against fake steps that log their names, then compares the outcome and
 * the log with the expected sequence.
 */
import { InvalidResponseError } from "@/base/validation/parseResponse";
import { ApiError } from "@/base/errors/apiError";
import type { PayOrderDetails } from "../payOrder";
import { checkout } from "./checkout";

const order: PayOrderDetails = { id: 7, latestStatus: "pending_payment", currencyCode: "AS1" };

/**
 * The same error is used for two steps: it ends in "failed" during registration but in
 * "unanswered" during creation, where an order may exist despite the unreadable response.
 */
const unreadable = new ApiError("INTERNAL_ERROR", new InvalidResponseError());

/** Returns the checkout's result, followed by the steps that ran. */
async function run(
  overrides: { currentFor?: number; failing?: string; failure?: Error; payable?: boolean } = {},
) {
  const { currentFor = 9, failing, failure = new Error("down"), payable = true } = overrides;
  jest.spyOn(console, "error").mockReturnValue(undefined);
  const done: string[] = [];
  let checks = 0;
  // Logs the name before throwing, so a step that fails still appears in the result.
  const step = async <T>(name: string, answer: T) => {
    done.push(name);
    if (name === failing) throw failure;
    return answer;
  };
  // `isCurrent` counts its own calls and turns false after `currentFor` of them. With 1, the first
  // check passes and the second fails, giving "replaced" after "register".
  const { kind } = await checkout({
    isCurrent: () => (checks += 1) <= currentFor,
    register: () => step("register", undefined),
    create: () => step("create", 7),
    onCreated: () => undefined,
    read: () => step("read", order),
    paymentOf: () => (payable ? "outside" : undefined),
  });
  return [kind, ...done];
}

test.each([
  ["everything works", {}, ["qr", "register", "create", "read"]],
  ["the account changes before it starts", { currentFor: 0 }, ["replaced"]],
  ["the account changes during the registration", { currentFor: 1 }, ["replaced", "register"]],
  [
    "the account changes while the order is created",
    { currentFor: 2 },
    ["unfinished", "register", "create"],
  ],
  [
    "the account changes while the order is fetched",
    { currentFor: 3 },
    ["unfinished", "register", "create", "read"],
  ],
  ["the name service is down", { failing: "register" }, ["failed", "register"]],
  [
    "the name service's response can't be parsed",
    { failing: "register", failure: unreadable },
    ["failed", "register"],
  ],
  [
    "the response to the new order can't be parsed",
    { failing: "create", failure: unreadable },
    ["unanswered", "register", "create"],
  ],
  ["the order can't be created", { failing: "create" }, ["failed", "register", "create"]],
  [
    "the new order can't be fetched",
    { failing: "read" },
    ["unfinished", "register", "create", "read"],
  ],
  ["the new order can't be paid", { payable: false }, ["unfinished", "register", "create", "read"]],
])(
  "a checkout creates at most one order, and reports how far it got, if %s",
  async (_, on, end) => {
    // Compares the whole array, so an extra, repeated or misplaced step fails the case too.
    expect(await run(on)).toEqual(end);
  },
);
