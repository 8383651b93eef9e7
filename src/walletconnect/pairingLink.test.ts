import { pairingHolder } from "./pairingHolder";
import { parsePairingLink } from "./pairingLink";

const TEXT = "wc:7f6e@2?relay-protocol=irn&symKey=587d";

test.each([
  ["an encoded URI", `norvane://wc?uri=${encodeURIComponent(TEXT)}`, TEXT],
  ["a URI encoded twice", `norvane://wc?uri=${encodeURIComponent(encodeURIComponent(TEXT))}`, TEXT],
  [
    "a URI encoded except for its colon",
    `norvane://wc?uri=wc:${encodeURIComponent(TEXT.slice(3))}`,
    TEXT,
  ],
  [
    "an encoded URI after another parameter",
    `norvane://wc?v=2&uri=${encodeURIComponent(TEXT)}`,
    TEXT,
  ],
  ["an unencoded URI, whose key follows a second ?", `norvane://wc?uri=${TEXT}`, TEXT],
  ["no query", "norvane://wc", undefined],
  ["another kind of URI", "norvane://wc?uri=https%3A%2F%2Fdapp.example", undefined],
  ["the path of a payment link", `norvane://send?uri=${encodeURIComponent(TEXT)}`, undefined],
])("finds the pairing URI, if any, in a link with %s", (_case, link, text) => {
  expect(parsePairingLink(link)).toBe(text);
});

test("of several links opened before the wallet can pair, only the newest is used, and only once", () => {
  const pair = jest.fn(() => Promise.resolve());
  pairingHolder.hold("wc:old");
  pairingHolder.hold("wc:new");
  pairingHolder.serve(pair);
  pairingHolder.serve(undefined);
  pairingHolder.serve(pair);
  expect(pair.mock.calls).toEqual([["wc:new"]]);
  pairingHolder.hold("wc:later");
  expect(pair).toHaveBeenLastCalledWith("wc:later");
});
