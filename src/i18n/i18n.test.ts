import { readdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { i18n } from "./i18n";
import type { KeyWithoutText } from "./keys";
import { SUPPORTED_LANG_OPTIONS } from "./languages";
import { englishNotices } from "./ownNotices";
import { resources } from "./resources";

const HERE = __dirname;
const ENGLISH = "en-US";

const collect = (texts: Map<string, string>, prefix: string, group: object) => {
  for (const [name, member] of Object.entries(group)) {
    if (typeof member === "string") texts.set(prefix + name, member);
    else collect(texts, `${prefix}${name}.`, member as object);
  }
  return texts;
};

/** All of a language's strings, by their full keys. */
function textsOf(language: string): Map<string, string> {
  const folder = path.join(HERE, language);
  const texts = new Map<string, string>();
  for (const file of readdirSync(folder).filter((name) => name.endsWith(".json"))) {
    const namespace = path.basename(file, ".json").replace("ownNotices", "own");
    const content = JSON.parse(readFileSync(path.join(folder, file), "utf8")) as object;
    collect(texts, `${namespace}:`, content);
  }
  return texts;
}

/** What must be the same in every language: placeholders, tags, references to other keys, and line breaks. */
const marksOf = (text = "") =>
  [...new Set(text.match(/\{\{\w+\}\}|<\/?hl>|\$t\([\w:.]+/g))]
    .sort()
    .concat(text.match(/\n/g) ?? [])
    .join(" ");

const languages = readdirSync(HERE, { withFileTypes: true })
  .filter((entry) => entry.isDirectory())
  .map((entry) => entry.name);
const english = collect(textsOf(ENGLISH), "own:", englishNotices);

test.each(languages)(
  "%s has a loader and exactly the English keys, each with the same placeholders",
  (language) => {
    expect(resources).toHaveProperty([language]);
    const texts = textsOf(language);
    // These two languages came with an extra key that no screen uses.
    if (["id", "ko"].includes(language)) texts.delete("wallet:swap.paymentMethod");
    if (language === ENGLISH) collect(texts, "own:", englishNotices);
    expect([...texts.keys()].sort()).toEqual([...english.keys()].sort());
    const changed = [...texts].filter(([key, text]) => marksOf(text) !== marksOf(english.get(key)));
    expect(changed).toEqual([]);
  },
);

// TypeScript catches wrong keys in lookups. This also finds wrong keys in tables typed as plain strings.
test("every key in the source code has an English string, or is known to come with a default", () => {
  const bringsItsOwn: Record<string, true> = {
    "miningBuy:insufficient.title": true,
    "miningBuy:insufficient.subtitle": true,
    "miningBuy:insufficient.token": true,
    "miningBuy:insufficient.amount": true,
    "miningBuy:insufficient.balance": true,
    "miningBuy:insufficient.from": true,
    "miningBuy:insufficient.to": true,
    "miningBuy:insufficient.order": true,
    "miningBuy:insufficient.note": true,
    "miningBuy:nvtSendTitle": true,
    "tradeAndEarn:dashboard.stakingOverview": true,
    "wallet:send.requiredAddress": true,
  } satisfies Record<KeyWithoutText, true>;
  const namespaces = [...new Set([...english.keys()].map((key) => key.split(":")[0]))];
  // A string that ends in a dot is only the beginning of a key.
  const literal = new RegExp(
    `["'\`]((?:${namespaces.join("|")}):[A-Za-z0-9][^"'\`$\\n]*)(?<!\\.)["'\`]`,
    "g",
  );

  const unknown: string[] = [];
  const source = path.join(HERE, "..");
  for (const file of readdirSync(source, { recursive: true, encoding: "utf8" })) {
    if (!/\.tsx?$/.test(file) || /\.test\.tsx?$/.test(file)) continue;
    for (const [, key = ""] of readFileSync(path.join(source, file), "utf8").matchAll(literal)) {
      if (!english.has(key) && !bringsItsOwn[key]) unknown.push(`${file}: ${key}`);
    }
  }
  expect(unknown).toEqual([]);
});

test("a lookup inserts values unescaped, and falls back to the default text or the key", () => {
  expect(i18n.t("common:confirming", { x: 1, y: 3 })).toBe("Confirming (1/3)");
  expect(i18n.t("wallet:send.titleWithSymbol", { symbol: `<A&"B">` })).toBe(`Send <A&"B">`);
  expect(i18n.t("wallet:send.titleWithSymbol", { symbol: undefined })).toBe("Send ");
  expect(i18n.t("wallet:send.titleWithSymbol")).toBe("Send {{symbol}}");
  expect(i18n.t("wallet:swap.Expired ToText")).toBe("");
  expect(i18n.t("miningBuy:nvtSendTitle", { defaultValue: "Pay {{n}}", n: 2 })).toBe("Pay 2");
  expect(i18n.t("miningBuy:nope.note" as "common:ok")).toBe("nope.note");
});

test("a string that refers to another one passes its values on to it", () => {
  expect(i18n.t("otherAssets:swap.status.send_failed", { toToken: "USDC" })).toBe(
    i18n.t("otherAssets:swap.stages.received", { token: "USDC" }),
  );
});

test("nine languages are offered, English first, and choosing a hidden one selects English", async () => {
  expect(SUPPORTED_LANG_OPTIONS.map(({ label }) => label)).toEqual(
    ["English", "Español", "Français", "Italiano", "한국어", "Nederlands", "Português"].concat(
      "简体中文",
      "繁體中文",
    ),
  );
  await i18n.changeLanguage("ru");
  expect(i18n.language).toBe(ENGLISH);
});
