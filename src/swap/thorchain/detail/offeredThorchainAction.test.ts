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
  ["a sell that nobody has paid", ["sell", "awaiting_tovi_payment"], "pay"],
  ["a buy that nobody has paid", ["buy", "awaiting_coin_deposit"], "pay"],
  ["one whose time has run out", ["buy", "created", { isOver: true }], "cancel"],
  ["one that was paid elsewhere", ["sell", "created", { isPaid: true }], "nothing"],
  ["one that was paid here", ["sell", "created", PAID_HERE], "goHome"],
  ["one that runs", ["buy", "swap_pending", { isPaid: true, ...FOLLOWED }], "nothing"],
  ["one that has ended", ["buy", "completed", { isPaid: true, ...FOLLOWED }], "done"],
  ["one that ran out unpaid", ["sell", "expired", { isOver: true, ...FOLLOWED }], "done"],

  ["a signed token payment", ["sell", "created", { isOutcomeUnknown: true }], "resume"],
  [
    "one that would come too late",
    ["sell", "created", { isOutcomeUnknown: true, isOver: true }],
    "nothing",
  ],
  [
    "a signed deposit, also late",
    ["buy", "created", { isOutcomeUnknown: true, isOver: true }],
    "resume",
  ],
  [
    "one beside another's deposit",
    ["buy", "created", { isOutcomeUnknown: true, canDeposit: false }],
    "nothing",
  ],
  [
    "one whose order has ended",
    ["buy", "expired", { isOutcomeUnknown: true, ...FOLLOWED }],
    "done",
  ],
  [
    "one that has just gone",
    ["buy", "created", { isOutcomeUnknown: true, ...PAID_HERE }],
    "goHome",
  ],
])("what is offered for %s", (_, order, offer) => expect(offered(...order)).toBe(offer));
