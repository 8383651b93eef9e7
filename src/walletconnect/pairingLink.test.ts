import { pairingHolder } from "./pairingHolder";
import { parsePairingLink } from "./pairingLink";

const TEXT = "wc:7f6e@2?relay-protocol=irn&symKey=587d";

test.each([
  ["encoded", `norvane://wc?uri=${encodeURIComponent(TEXT)}`, TEXT],
  ["encoded twice", `norvane://wc?uri=${encodeURIComponent(encodeURIComponent(TEXT))}`, TEXT],
  ["encoded but for its colon", `norvane://wc?uri=wc:${encodeURIComponent(TEXT.slice(3))}`, TEXT],
  ["encoded behind another parameter", `norvane://wc?v=2&uri=${encodeURIComponent(TEXT)}`, TEXT],
  ["as it is, with its key behind a second ?", `norvane://wc?uri=${TEXT}`, TEXT],
  ["no query", "norvane://wc", undefined],
  ["another kind of text", "norvane://wc?uri=https%3A%2F%2Fdapp.example", undefined],
  ["a payment link", `norvane://send?uri=${encodeURIComponent(TEXT)}`, undefined],
])("a link with the pairing text %s", (_case, link, text) => {
  expect(parsePairingLink(link)).toBe(text);
});

test("of the links that came before the service only the newest is paired, and only once", () => {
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
