import { withoutDialCode } from "./phoneNumber";

test.each([
  ["+353 87 123 4567", "353", "87 123 4567"],
  ["00353871234567", "+353", "871234567"],
  [" 087 123 4567 ", "353", "087 123 4567"],
  // A number in another country must not look like one in this country.
  ["+44 7911 123456", "353", "+44 7911 123456"],
  ["+353 87 123 4567", undefined, "+353 87 123 4567"],
])("%p in a form with the calling code %p is sent as %p", (number, dialCode, expected) => {
  expect(withoutDialCode(number, dialCode)).toBe(expected);
});
