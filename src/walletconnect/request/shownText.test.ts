import { piecesOf } from "./shownText";

const letters = (count: number) => "a".repeat(count);

test.each([
  ["short text stays unchanged", "Hello\nfrom afar", ["Hello\nfrom afar"]],
  ["empty text stays empty", "", [""]],
  [
    "invisible characters that change the text direction become visible",
    "\u2066a\u061C\u200F",
    ["\\u2066a\\u061C\\u200F"],
  ],
  [
    "long text is split at a space",
    `${letters(300)} ${letters(300)}`,
    [`${letters(300)} `, letters(300)],
  ],
  ["a long word is split by length", letters(1100), [letters(500), letters(500), letters(100)]],
  ["an emoji isn't split", `${letters(499)}\u{1F600}`, [letters(499), "\u{1F600}"]],
  ["a letter isn't split from its accent", `${letters(500)}\u0301`, [letters(499), "a\u0301"]],
  ["a joined emoji isn't split", `${letters(497)}👩‍💻`, [letters(497), "👩‍💻"]],
  ["an emoji isn't split from its skin color", `${letters(498)}👍🏽`, [letters(498), "👍🏽"]],
])("%s", (_, text, pieces) => {
  expect(piecesOf(text)).toEqual(pieces);
});

test("a long run of accents without a letter is split without losing any", () => {
  const text = "\u0301".repeat(1200);
  expect(piecesOf(text).join("")).toBe(text);
});
