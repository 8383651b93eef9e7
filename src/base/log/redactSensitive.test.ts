import { redactSensitive } from "./redactSensitive";

const PHRASE =
  "abandon ability able about above absent absorb abstract absurd abuse access accident";

test("fields named like a secret are hidden whatever they contain, but not fields that only sound similar", () => {
  const record = {
    payload: {
      spendKeyRootSeed: { a: 1 },
      "X-API-Key": 7,
      secrets: ["a"],
      Token: null,
      tokenId: "7",
      tokens: [{ keys: [{ password: "x", amount: 5 }] }],
    },
  };
  const before = structuredClone(record);
  expect(redactSensitive(record)).toEqual({
    payload: {
      spendKeyRootSeed: "*****",
      "X-API-Key": "*****",
      secrets: "*****",
      Token: "*****",
      tokenId: "7",
      tokens: [{ keys: [{ password: "*****", amount: 5 }] }],
    },
  });
  expect(record).toEqual(before);
});

test("a key is also hidden where the response repeats it without its name", () => {
  const key = "ab".repeat(132);
  const payload = { params: { privateKey: key, amount: "5" } };
  expect(redactSensitive({ payload, error: { code: 5, message: `Bad key 0x${key}!` } })).toEqual({
    payload: { params: { privateKey: "*****", amount: "5" } },
    error: { code: 5, message: "Bad key 0x*****!" },
  });
});

test("deeply nested and circular objects are cut off, and don't cause a crash", () => {
  const nest = (levels: number, core: unknown): unknown =>
    levels === 0 ? core : { in: nest(levels - 1, core) };
  expect(redactSensitive(nest(13, { a: 1 }))).toEqual(nest(13, "*****"));
  expect(redactSensitive(nest(13, "text"))).toEqual(nest(13, "text"));
  const self: Record<string, unknown> = { a: 1 };
  self.again = self;
  expect(redactSensitive(self)).toEqual({ a: 1, again: "[Circular]" });
});

test.each([
  [
    "an error as JSON that quotes its request's body",
    `Error can not parse: ${JSON.stringify({ config: { headers: { Authorization: "Bearer hidden" }, data: JSON.stringify({ mnemonic: "hidden", amount: 5 }) } })}`,
    `Error can not parse: ${JSON.stringify({ config: { headers: { Authorization: "*****" }, data: JSON.stringify({ mnemonic: "*****", amount: 5 }) } })}`,
  ],
  [
    "JSON that was cut off",
    String.raw`{"a":"{\"password\":\"my hidden \\\"one\\\"\",\"b\":1}","passcode":"hid`,
    String.raw`{"a":"{\"password\":*****,\"b\":1}","passcode":*****`,
  ],
  ["a list after its name", 'Invalid password: ["hidden"]', "Invalid password: *****"],
  ["an object after its name", 'Invalid passcode: {"value":"1234"}', "Invalid passcode: *****"],
  [
    "a name of two words",
    "Invalid private key: hidden, try again",
    "Invalid private key: *****, try again",
  ],
  ["two names in a row", "token: hidden password: hidden", "token: ***** password: *****"],
  ["a URL", "/v1?apiKey=hidden&id=7#x", "/v1?apiKey=*****&id=7#x"],
  ["a header", "authorization: Bearer hidden, accept: all", "authorization: *****, accept: all"],
  [
    "a URL that contains JSON",
    `/v1?q=${encodeURIComponent(JSON.stringify({ passcode: "hidden", id: 7 }))}`,
    '/v1?q={"passcode":"*****","id":7}',
  ],
  ["a recovery phrase in a URL", `/v1?q=${PHRASE.replaceAll(" ", "+")}&id=7`, "/v1?q=*****&id=7"],
  ["a login in a URL", "https://me:hidden@node.test/v1", "https://*****@node.test/v1"],
  ["a recovery phrase in a sentence", `Invalid: "${PHRASE}"!`, 'Invalid: "*****"!'],
  [
    "a recovery phrase as a list",
    `Invalid: ${JSON.stringify(PHRASE.split(" "))}`,
    'Invalid: "*****"',
  ],
  [
    "a recovery phrase as a list without commas",
    `Invalid: ["${PHRASE.replaceAll(" ", '" "')}"]!`,
    'Invalid: ["*****"]!',
  ],
])("secrets are hidden inside strings, too: %s", (_, text, clean) => {
  expect(redactSensitive({ error: text })).toEqual({ error: clean });
});

test.each([
  '{ "amount" : 5.0, "tokenId":"7" }',
  "Unexpected token < in JSON at position 0",
  "Invalid tokenId: 5, paid tokens: 7, wrong password status: 401",
  "https://node.example:443/v1?address=0x12&networkMode=MAIN_NET&name=J%C3%BCrg%20%FF",
  "The node could not be reached, so the request will be sent again as soon as there is a connection.",
])("a string without a secret stays exactly as it is: %s", (text) => {
  expect(redactSensitive(text)).toBe(text);
});
