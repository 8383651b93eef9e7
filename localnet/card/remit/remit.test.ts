/*
 * Runs remittances over HTTP against a local network, from sign-in to the finished payout. One
 * network, one user and one token are set up once and shared, so the tests depend on their order:
 * the second counts on the payout that the first leaves behind. Each test creates an intent, pays
 * to its address and mines a block by hand. The service moves on in the background, so the tests
 * poll until the expected state appears, and they look at internal records through the network's
 * controls.
 */
import { type LocalNetwork, startLocalNetwork } from "../../network";
import { createTestWallet } from "../../testWallet";

let net: LocalNetwork;
let token: string;
let account: string;
const email = "ada@example.org";

/** Each test knows the shape of the responses it gets. */
// oxlint-disable-next-line typescript/no-explicit-any
type Json = any;

/**
 * The status is added to the body as `code`, so a test can check both in one object. Spreading
 * also turns a null answer into an object with just the code.
 */
const sendRequest = async (verb: string, path: string, body?: object): Promise<Json> => {
  const answer = await fetch(`${net.origin}/net/main/card/api/v1${path}`, {
    method: verb,
    headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
    body: JSON.stringify(body),
  });
  return { ...((await answer.json()) as object), code: answer.status };
};

beforeAll(async () => {
  net = await startLocalNetwork();
  const { card, mail, mainChain } = net.control;
  // With a day between blocks, a deposit stays unmined until a test calls mine(). The checks for a
  // payment that's still on its way need that.
  mainChain.change({ blockSeconds: 86_400 });
  card.change({ pause: 20 });
  const signIn = { email, app_source: "norvane" };
  await sendRequest("POST", "/auth/email-otp/request", signIn);
  // The sign-in code is the first run of six digits in the mail.
  const code = /\d{6}/.exec(mail.read({ to: email })[0]!.text)![0];
  ({ access_token: token } = await sendRequest("POST", "/auth/email-otp/verify", {
    ...signIn,
    code,
  }));
  account = (await createTestWallet(net)).shortAddress;
});
afterAll(() => net.close());

const CORRIDOR = { payout_currency: "USD", transfer_type_id: "3", payout_method_id: "bank" };
/**
 * These values pass every check for the corridor above. "20.00" differs from the requested "20" as
 * text but not as a number, and the order number is left out because the service refuses it from
 * users.
 */
const FIELDS = {
  firstName: "Ada",
  lastName: "Lovelace",
  dateOfBirth: "1990-01-01",
  nationality: "GERMANY",
  idType: "PASSPORT",
  idNumber: "C01X00T47",
  idExpiryDate: "2099-01-01",
  senderType: "INDIVIDUAL",
  receiverFirstName: "Maria",
  receiverLastName: "Santos",
  accountNumber: "1234567890",
  purpose: "GIFT",
  payoutCurrency: "USD",
  payoutMethod: "bank",
  transferAmount: "20.00",
};
/**
 * The given fields come last, so a test can spoil single values of an otherwise valid request.
 */
const create = (fields: object = {}) =>
  sendRequest("POST", "/remit/intents", {
    ...CORRIDOR,
    receiver_amount: "20",
    fields: { ...FIELDS, ...fields },
    refund_address: account,
  });
/**
 * Amounts are in hundredths of a token: "2120" pays 21.20.
 */
const pay = (to: string, amount: string) => {
  net.control.mainChain.pay({ to, asset: "DOLV", amount });
};
/**
 * It asks up to 100 times with 20 ms in between, so it gives up after two seconds plus the time
 * for the requests.
 */
const waitForIntent = async (id: string, isDone: (intent: Json) => boolean) => {
  for (let attempt = 0; attempt < 100; attempt += 1) {
    const intent = await sendRequest("GET", `/remit/intents/${id}`);
    if (isDone(intent)) return intent;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  throw new Error("The remittance never reached the expected state.");
};

test("a new remittance replaces an unpaid one, but not one that was paid", async () => {
  await create();
  const second = await create();
  // The newest intent comes first: the second is open (1), and the first was replaced (4).
  expect(net.control.card.remitRecords({ email }).intents.map(({ status }) => status)).toEqual([
    1, 4,
  ]);

  // 20 dollars, plus 1% and one token in fees. The deposit counts even before it's mined.
  pay(second.deposit_address, "2120");
  // The deposit isn't mined yet, but it already protects the intent from being replaced.
  expect((await create()).code).toBe(409);
  net.control.mainChain.mine();
  const sent = await waitForIntent(second.id, ({ payout }) => payout?.status === "completed");
  expect(sent.payout).toMatchObject({ entered_tovi: "21.20", fee_tovi: "1.20", locked: false });
});

test("a remittance that was reported as paid can't be replaced, and a wrong or late deposit goes to the user's balance", async () => {
  // The intent of the first test has been sent by now, so it doesn't block this one.
  const { id, deposit_address: to } = await create();
  await sendRequest("POST", `/remit/intents/${id}/funded`);
  expect((await create()).code).toBe(409);
  // This is 120 short of the 2120 that's due. The intent gets a reason but stays undetected, and
  // the 20.00 goes to the balance.
  pay(to, "2000");
  net.control.mainChain.mine();
  const wrong = await waitForIntent(id, ({ fail_reason: reason }) => reason !== "");
  expect(wrong).toMatchObject({ deposit_detected: false });
  net.control.card.remitIntent({ email, life: 0 });
  // Status 3 means expired. Waiting for it makes sure that the next deposit, though it has the
  // right amount, comes too late.
  await waitForIntent(id, () => net.control.card.remitRecords({ email }).intents[0]?.status === 3);
  pay(to, "2120");
  net.control.mainChain.mine();
  // The balance adds up both deposits: 20.00 and 21.20.
  await waitForIntent(id, () => net.control.card.remitRecords({ email }).balance === "41.20");
  // The only payout is the one from the first test, so neither of the two deposits here started
  // another.
  expect(net.control.card.remitRecords({ email }).payouts).toHaveLength(1);
});

test("the service rejects an all-zero account number, an amount that differs from the request, and an order number from the user", async () => {
  const refused = await create({
    accountNumber: "0000000000",
    transferAmount: "21",
    merchantOrderNo: "1",
  });
  expect(refused.code).toBe(422);
  // One reply lists all three, though two different functions find them. The names are sorted so
  // that the test doesn't depend on their order.
  expect(refused.fields.map(({ field }: { field: string }) => field).sort()).toEqual([
    "accountNumber",
    "merchantOrderNo",
    "transferAmount",
  ]);
  const form = await sendRequest(
    "GET",
    `/remit/send-form?${new URLSearchParams(CORRIDOR).toString()}`,
  );
  // No test saves a sender profile, and creating intents doesn't do so either.
  expect(form).toMatchObject({ sender_profile_set: false });
});
