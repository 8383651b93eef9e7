import { InvalidResponseError } from "@/base/validation/parseResponse";
import { ApiError } from "@/base/errors/apiError";
import type { PayOrderDetails } from "../payOrder";
import { checkout } from "./checkout";

const order: PayOrderDetails = { id: 7, latestStatus: "pending_payment", currencyCode: "AS1" };

const unreadable = new ApiError("INTERNAL_ERROR", new InvalidResponseError());

/** How a checkout ends, and after which steps. */
async function run(
  overrides: { currentFor?: number; failing?: string; failure?: Error; payable?: boolean } = {},
) {
  const { currentFor = 9, failing, failure = new Error("down"), payable = true } = overrides;
  jest.spyOn(console, "error").mockReturnValue(undefined);
  const done: string[] = [];
  let checks = 0;
  const step = async <T>(name: string, answer: T) => {
    done.push(name);
    if (name === failing) throw failure;
    return answer;
  };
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
  ["all goes well", {}, ["qr", "register", "create", "read"]],
  ["the account changes at once", { currentFor: 0 }, ["replaced"]],
  ["it changes during the registration", { currentFor: 1 }, ["replaced", "register"]],
  ["during the creation", { currentFor: 2 }, ["unfinished", "register", "create"]],
  ["during the read", { currentFor: 3 }, ["unfinished", "register", "create", "read"]],
  ["the name service is down", { failing: "register" }, ["failed", "register"]],
  [
    "the name service can't be understood",
    { failing: "register", failure: unreadable },
    ["failed", "register"],
  ],
  [
    "the order may have been made",
    { failing: "create", failure: unreadable },
    ["unanswered", "register", "create"],
  ],
  ["no order is made", { failing: "create" }, ["failed", "register", "create"]],
  ["its order can't be read", { failing: "read" }, ["unfinished", "register", "create", "read"]],
  ["it can't be paid", { payable: false }, ["unfinished", "register", "create", "read"]],
])(
  "a checkout makes one order at most, and tells what is left to do when %s",
  async (_, on, end) => {
    expect(await run(on)).toEqual(end);
  },
);
