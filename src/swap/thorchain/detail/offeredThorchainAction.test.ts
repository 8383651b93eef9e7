import { offeredThorchainAction } from "./offeredThorchainAction";

type Changes = Partial<Parameters<typeof offeredThorchainAction>[1]>;

const offered = (kind: string, status: string, changes: Changes = {}) =>
  offeredThorchainAction(
    { kind: `tovi_${kind}`, status },
    {
      isPaid: false,
      isOutcomeUnknown: false,
      canDeposit: true,
      isSubmitted: false,
      isOver: false,
      isPending: false,
      isFollowed: false,
      ...changes,
    },
  );

const [PAID_HERE, FOLLOWED] = [{ isPaid: true, isSubmitted: true }, { isFollowed: true }];

test.each<[string, Parameters<typeof offered>, string]>([
  ["an unpaid sell", ["sell", "awaiting_tovi_payment"], "pay"],
  ["an unpaid buy", ["buy", "awaiting_coin_deposit"], "pay"],
  ["an unpaid buy whose time has run out", ["buy", "created", { isOver: true }], "cancel"],
  ["an order that was paid elsewhere", ["sell", "created", { isPaid: true }], "nothing"],
  ["an order that was paid on this screen", ["sell", "created", PAID_HERE], "goHome"],
  ["an order in progress", ["buy", "swap_pending", { isPaid: true, ...FOLLOWED }], "nothing"],
  ["a completed order", ["buy", "completed", { isPaid: true, ...FOLLOWED }], "done"],
  ["an order that expired unpaid", ["sell", "expired", { isOver: true, ...FOLLOWED }], "done"],

  ["a signed token payment", ["sell", "created", { isOutcomeUnknown: true }], "resume"],
  [
    "a signed token payment that would be too late",
    ["sell", "created", { isOutcomeUnknown: true, isOver: true }],
    "nothing",
  ],
  [
    "a signed deposit, even if it's late",
    ["buy", "created", { isOutcomeUnknown: true, isOver: true }],
    "resume",
  ],
  [
    "a signed deposit that can't be resumed",
    ["buy", "created", { isOutcomeUnknown: true, canDeposit: false }],
    "nothing",
  ],
  [
    "a signed deposit whose order has ended",
    ["buy", "expired", { isOutcomeUnknown: true, ...FOLLOWED }],
    "done",
  ],
  [
    "a deposit that was just sent",
    ["buy", "created", { isOutcomeUnknown: true, ...PAID_HERE }],
    "goHome",
  ],
])("the order's page offers the right action for %s", (_, order, offer) =>
  expect(offered(...order)).toBe(offer),
);
