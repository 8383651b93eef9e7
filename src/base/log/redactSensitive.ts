// Logs may be sent to anyone, so they must not contain any recovery phrase, key, passcode, password, or token.

const HIDDEN = "*****";
const MAX_DEPTH = 12;
const SENSITIVE_PARTS = [
  "mnemonic",
  "seed",
  "recoveryphrase",
  "passphrase",
  "privatekey",
  "spendkey",
  "viewkey",
  "serialnumberkey",
  "rootseed",
  "detectorrootkey",
  "passcode",
  "password",
  "secret",
  "totp",
  "authorization",
  "requestsignature",
  "apikey",
  "accesstoken",
  "refreshtoken",
  "idtoken",
  "authtoken",
  "notifytoken",
  "notificationtoken",
];

const lettersOf = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, "");

/** "token" alone gives access to something, while "tokenId" and "tokens" are about coins. */
function isSensitive(name: string): boolean {
  const letters = lettersOf(name);
  return letters === "token" || SENSITIVE_PARTS.some((part) => letters.includes(part));
}

/** Whether the last words are a sensitive name, such as "private key" in "Invalid private key". */
function endsSensitive(words: readonly string[]): boolean {
  return [-2, -3].some((start) => SENSITIVE_PARTS.includes(lettersOf(words.slice(start).join(""))));
}

// Twelve or more words in a row, of three to eight letters each. Recovery phrases look like that, and hardly any prose
// does. A node that repeats a phrase may write it as a list, with each word in quotes.
const PHRASE = /\b[a-z]{3,8}(?:[\s,;+"'\\]+[a-z]{3,8}){11,}\b/gi;
const PHRASE_LENGTH = 12;

const isPhrase = (list: readonly unknown[]): boolean =>
  list.length >= PHRASE_LENGTH &&
  list.every((word) => typeof word === "string" && /^[a-z]{3,8}$/i.test(word));

/** The name and password before the host of a URL. */
const LOGIN = /(?<=:\/\/)[^\s/?#@"']+(?=@)/g;
/** The name can have several words, such as "private key". */
const NAME_BEFORE_VALUE = /(?<![\w-])((?:[\w-]{1,40} ){0,2})([\w-]{1,40})(?:\\*["'])?\s*[:=]\s*/g;
// A quoted value ends at the same quote with the same escaping, so JSON inside JSON works, too. An object or a list is
// hidden to the end of the string.
const VALUE =
  /(\\*)(["'])(?:(?!(?<!\\)\1\2)[^])*(?:\1\2)?|[{[][^]*|(?:(?:bearer|basic|token)\s+)?[^\s&,;{}[\]()"'\\]*/iy;

/** Hides secrets in any kind of text, such as a URL, a header, or truncated JSON. */
function hideNamedValues(text: string): string {
  let clean = "";
  let done = 0;
  for (const found of text.matchAll(NAME_BEFORE_VALUE)) {
    const [whole, before = "", name = ""] = found;
    if (found.index + before.length < done) continue;
    if (!isSensitive(name) && !endsSensitive((before + name).split(" "))) continue;
    VALUE.lastIndex = found.index + whole.length;
    const value = VALUE.exec(text)?.[0] ?? "";
    if (value === "") continue;
    clean += text.slice(done, found.index + whole.length) + HIDDEN;
    done = found.index + whole.length + value.length;
  }
  return (clean + text.slice(done)).replace(PHRASE, HIDDEN).replace(LOGIN, HIDDEN);
}

/** Decodes percent-encoded text. Bytes that aren't text stay as they are. */
const decodePercent = (text: string): string =>
  text.replace(/(?:%[0-9a-f]{2})+/gi, (bytes) => {
    try {
      return decodeURIComponent(bytes);
    } catch {
      return bytes;
    }
  });

/** A string with nothing to hide stays as it is. */
function redactText(text: string): string {
  const decoded = decodePercent(text);
  const clean = redactPlainText(decoded);
  return clean === decoded ? text : clean;
}

/** Errors and request bodies may also reach the log as JSON strings. */
function redactPlainText(text: string): string {
  const start = text.search(/[{[]/);
  if (start < 0) return hideNamedValues(text);
  try {
    const inner: unknown = JSON.parse(text.slice(start));
    const before = hideNamedValues(text.slice(0, start + 1));
    // If the bracket has been hidden, all of the JSON is a secret's value.
    if (before.endsWith(HIDDEN)) return before;
    const clean = JSON.stringify(redactSensitive(inner));
    const rest = clean === JSON.stringify(inner) ? text.slice(start) : clean;
    return before.slice(0, -1) + rest;
  } catch {
    return hideNamedValues(text);
  }
}

/** Keys and recovery phrases are longer than this. Anything shorter may also occur elsewhere by chance. */
const MIN_REPEATED_LENGTH = 32;

/** A service that rejects a key may repeat it in its error message, without its name. */
function hideRepeated(clean: unknown, secrets: readonly string[]): unknown {
  if (typeof clean === "string") {
    return secrets.reduce((text, secret) => text.replaceAll(secret, HIDDEN), clean);
  }
  if (typeof clean !== "object" || clean === null) return clean;
  if (Array.isArray(clean)) return clean.map((element) => hideRepeated(element, secrets));
  return Object.fromEntries(
    Object.entries(clean).map(([name, member]) => [name, hideRepeated(member, secrets)]),
  );
}

/** Returns a deep copy that can be logged. An object that occurs a second time becomes "[Circular]". */
export function redactSensitive(value: unknown): unknown {
  const seen = new Set<object>();
  const secrets: string[] = [];
  const hide = (secret: unknown): string => {
    if (typeof secret === "string" && secret.length >= MIN_REPEATED_LENGTH) secrets.push(secret);
    return HIDDEN;
  };
  const redact = (part: unknown, depth: number): unknown => {
    if (typeof part === "string") return redactText(part);
    if (typeof part !== "object" || part === null) return part;
    if (depth > MAX_DEPTH) return HIDDEN;
    if (seen.has(part)) return "[Circular]";
    seen.add(part);
    if (Array.isArray(part)) {
      return isPhrase(part) ? HIDDEN : part.map((element) => redact(element, depth + 1));
    }
    return Object.fromEntries(
      Object.entries(part).map(([name, member]) => [
        name,
        isSensitive(name) ? hide(member) : redact(member, depth + 1),
      ]),
    );
  };
  const clean = redact(value, 0);
  return secrets.length > 0 ? hideRepeated(clean, secrets) : clean;
}
