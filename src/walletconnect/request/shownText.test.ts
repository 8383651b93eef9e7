import { piecesOf } from "./shownText";

const letters = (count: number) => "a".repeat(count);

test.each([
  ["a short text", "Hello\nfrom afar", ["Hello\nfrom afar"]],
  ["nothing", "", [""]],
  ["signs that turn letters around", "\u2066a\u061C\u200F", ["\\u2066a\\u061C\\u200F"]],
  ["a blank", `${letters(300)} ${letters(300)}`, [`${letters(300)} `, letters(300)]],
  ["no blank", letters(1100), [letters(500), letters(500), letters(100)]],
  ["half of a picture", `${letters(499)}\u{1F600}`, [letters(499), "\u{1F600}"]],
  ["a letter and its accent", `${letters(500)}\u0301`, [letters(499), "a\u0301"]],
  ["a joined picture", `${letters(497)}👩‍💻`, [letters(497), "👩‍💻"]],
  ["a skin's colour", `${letters(498)}👍🏽`, [letters(498), "👍🏽"]],
])("%s", (_, text, pieces) => {
  expect(piecesOf(text)).toEqual(pieces);
});

test("accents without a letter have an end, too", () => {
  const text = "\u0301".repeat(1200);
  expect(piecesOf(text).join("")).toBe(text);
});
