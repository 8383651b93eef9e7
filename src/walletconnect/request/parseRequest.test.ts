import { recoverTypedDataAddress } from "viem";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import type { Session, SessionRequest } from "../kit/events";
import { parseRequest, signerOf } from "./parseRequest";

const ME = evmAccountOf(`0x${"a1".repeat(32)}`);
const OTHER = "0x5555555555555555555555555555555555555555";
const LAYER_2 = 44_001;

const parse = (method: string, params: unknown, chainId = LAYER_2) => {
  const request = { method, params };
  const event = { id: 1, topic: "t", params: { request, chainId: `eip155:${chainId}` } };
  return parseRequest(event as SessionRequest, (id) => id === LAYER_2);
};
const transaction = (given: object, chainId?: number) => {
  const parsed = parse("eth_sendTransaction", [given], chainId);
  if (parsed.kind !== "transaction") throw new Error(JSON.stringify(parsed));
  return parsed;
};
const termsOf = (given: object, chainId?: number) => transaction(given, chainId).terms;

test.each([
  ["its bytes", "0x48c3a9", "0x48c3a9", "Hé"],
  ["bytes that are no text", "0xff00", "0xff00", "0xff00"],
  ["plain text", "Log in", "0x4c6f6720696e", "Log in"],
  ["a text that only looks like bytes", "0x123", "0x3078313233", "0x123"],
])("a message that is %s is signed as it reads", (_case, message, bytes, text) => {
  const expected = { kind: "message", signer: OTHER, bytes, text };
  expect(parse("personal_sign", [message, OTHER])).toEqual(expected);
  expect(parse("eth_sign", [OTHER, message])).toEqual(expected);
});

test("numbers come in any form; half of the members may be missing", () => {
  expect(
    termsOf({ to: OTHER, value: "0x0de0b6b3a7640000", gasLimit: 21_000, nonce: "0x0" }),
  ).toEqual({
    to: OTHER,
    data: "0x",
    value: 10n ** 18n,
    gas: 21_000n,
    nonce: 0,
  });
  expect(termsOf({ to: OTHER, value: "1.5", gas: "0x0", gasLimit: 5, nonce: 0 })).toEqual({
    to: OTHER,
    data: "0x",
    value: 0n,
  });
});

test("the layer-2 chain takes the highest price as its gas price, other chains take it as it is", () => {
  const fees = { to: OTHER, maxFeePerGas: "30", maxPriorityFeePerGas: "0x2", gasPrice: "" };
  expect(termsOf(fees)).toMatchObject({ gasPrice: 30n });
  expect(termsOf(fees)).not.toHaveProperty("maxFeePerGas");
  expect(termsOf(fees, 1)).toMatchObject({ maxFeePerGas: 30n, maxPriorityFeePerGas: 2n });
  expect(termsOf({ to: OTHER, gasPrice: 7, type: "0x2" }, 1)).toMatchObject({ gasPrice: 7n });
});

const word = (digits: string) => digits.padStart(64, "0");
const CALL = word(OTHER.slice(2)) + word("2a");

test.each([
  ["coins", { to: OTHER, data: "0x00" }, { kind: "native", to: OTHER }],
  ["tokens", { to: OTHER, data: `0xA9059CBB${CALL}` }, { kind: "token", party: OTHER, units: 42n }],
  [
    "a call in the newer member",
    { to: OTHER, input: `0x095ea7b3${CALL}` },
    { kind: "approval", units: 42n },
  ],
  ["an approval cut short", { to: OTHER, data: "0x095ea7b3" }, { kind: "approval" }],
  ["a transfer cut short", { to: OTHER, data: "0xa9059cbb00" }, { kind: "contract" }],
  ["a new contract", { data: "0x6000" }, { kind: "contract" }],
])("a transaction with %s is told as such", (_case, given, act) => {
  expect(transaction(given).act).toMatchObject(act);
});

const LETTER = {
  domain: { name: "Letters", chainId: `0x${LAYER_2.toString(16)}` },
  primaryType: "Letter",
  types: {
    Letter: [
      { name: "to", type: "Person[]" },
      { name: "cents", type: "uint64" },
    ],
    Person: [{ name: "wallet", type: "address" }],
  },
  message: { to: [{ wallet: OTHER, age: 30 }], cents: "18446744073709551615", hidden: "?" },
};
const typed = (over: object = {}, chainId?: number) =>
  parse("eth_signTypedData_v4", [ME.address, JSON.stringify({ ...LETTER, ...over })], chainId);

test("what the types name is shown and signed, and nothing else", async () => {
  const parsed = typed();
  if (parsed.kind !== "typedData") throw new Error(JSON.stringify(parsed));
  expect(parsed.message).toEqual([
    { name: "to", fields: [{ name: "1", fields: [{ name: "wallet", value: OTHER }] }] },
    { name: "cents", value: "18446744073709551615" },
  ]);
  expect(parsed.domain).toContainEqual({ name: "chainId", value: String(LAYER_2) });
  const signature = await ME.signTypedData(parsed.data);
  // As the DApp checks it, with the data that it has sent.
  const { domain, ...letter } = LETTER;
  const sent = { ...letter, domain: { ...domain, chainId: LAYER_2 }, signature };
  expect(await recoverTypedDataAddress(sent as never)).toBe(ME.address);
});

test.each([
  [
    "two different calls",
    () => parse("eth_sendTransaction", [{ to: OTHER, data: "0x01", input: "0x02" }]),
  ],
  ["a payee that is no address", () => parse("eth_sendTransaction", [{ to: "bob.eth" }])],
  ["data for another chain", () => typed({}, 1)],
  ["data that is no JSON", () => parse("eth_signTypedData", [ME.address, "{"])],
  ["a missing member", () => typed({ message: { to: [] } })],
  ["a number that JSON has rounded", () => typed({ message: { to: [], cents: 2 ** 60 } })],
  ["no message", () => parse("personal_sign", {})],
  ["an unknown method", () => parse("eth_accounts", [])],
])("%s can't be signed", (_case, parsed) => {
  expect(parsed()).toMatchObject({ kind: "unreadable", reason: expect.any(String) });
});

test("a session gets signatures of its own account only", () => {
  const accounts = [`eip155:1:${ME.address}`, `eip155:${LAYER_2}:${ME.address}`];
  const session = { namespaces: { eip155: { accounts } } } as unknown as Session;
  const of = (signer?: string, current?: string) => signerOf({ signer }, session, current);
  expect(of(undefined, ME.address.toLowerCase())).toEqual({ is: "current" });
  expect(of(ME.address.toLowerCase(), ME.address)).toEqual({ is: "current" });
  expect(of(undefined, OTHER)).toEqual({ is: "another", address: ME.address });
  expect(of(ME.address, undefined)).toEqual({ is: "another", address: ME.address });
  expect(of(OTHER, OTHER)).toEqual({ is: "outsider" });
  expect(signerOf({}, undefined, ME.address)).toEqual({ is: "outsider" });
});
