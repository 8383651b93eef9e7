// Many keyboards write digits that JavaScript's \d doesn't match.

/** Converts Arabic, Persian, and full-width digits. */
export const withAsciiDigits = (typed: string): string =>
  typed.replace(
    /[\u0660-\u0669\u06F0-\u06F9\uFF10-\uFF19]/g,
    (digit) => `${digit.charCodeAt(0) % 16}`,
  );

/** Also converts the decimal points and commas of these keyboards. Arabic thousands separators are removed. */
export const withAsciiNumbers = (typed: string): string =>
  withAsciiDigits(typed)
    .replace(/[\u066B\u3002\uFF0E\uFF61]/g, ".")
    .replace(/[\u060C\u3001\uFF0C\uFF64]/g, ",")
    .replaceAll("\u066C", "");
