import { safeJsonParse, safeJsonStringify } from "./quickJson";

test.each([
  ['{"id":1700000000000123,"most":9007199254740991}', { id: 1700000000000123, most: 2 ** 53 - 1 }],
  ["[9007199254740993,12345678901234567890]", [9007199254740993n, 12345678901234567890n]],
  ['{"data":"0x12345678901234567890"}', { data: "0x12345678901234567890" }],
  [
    '["pay \\"12345678901234567890, thanks","12345678901234567890"]',
    ['pay "12345678901234567890, thanks', "12345678901234567890"],
  ],
  ["[0.30000000000000004,-9007199254740994]", [0.1 + 0.2, -(2 ** 53) - 2]],
  ["no JSON", "no JSON"],
])("parses %s and writes it back", (json, value) => {
  expect(safeJsonParse(json)).toEqual(value);
  expect(safeJsonParse(safeJsonStringify(value))).toEqual(value);
});

test("a very long run of digits is parsed quickly", () => {
  const message = { params: [`0x${"78".repeat(500_000)}`] };
  const start = performance.now();
  expect(safeJsonParse(JSON.stringify(message))).toEqual(message);
  expect(performance.now() - start).toBeLessThan(2000);
});
