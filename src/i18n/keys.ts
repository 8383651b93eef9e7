import type { englishCatalogue } from "./en-US/catalog";
import type { englishNotices } from "./ownNotices";

/** The shape of every language: exactly the English keys. */
type Catalog = typeof englishCatalogue;
export type Namespace = keyof Catalog;

/** Everything that's loaded for a language. */
export type LanguageTexts = Catalog & { own: typeof englishNotices };

type Paths<Group> = {
  [Name in keyof Group & string]: Group[Name] extends string
    ? Name
    : `${Name}.${Paths<Group[Name]>}`;
}[keyof Group & string];

type PathsByNamespace = { [N in Namespace]: Paths<Catalog[N]> };

/** A key without its namespace, for screens that are bound to one. */
export type PathIn<N extends Namespace> = PathsByNamespace[N];

/** A full key: namespace, colon, path. Tables of labels use these. */
export type TextKey =
  | { [N in Namespace]: `${N}:${PathsByNamespace[N]}` }[Namespace]
  | `own:${Paths<typeof englishNotices>}`;

/** Keys that no catalog has. Every call passes the English text as `defaultValue`. */
export type KeyWithoutText =
  | `miningBuy:insufficient.${"title" | "subtitle" | "token" | "amount" | "balance" | "from" | "to" | "order" | "note"}`
  | "miningBuy:nvtSendTitle"
  | "tradeAndEarn:dashboard.stakingOverview"
  | "wallet:send.requiredAddress";

export type TextValues = Record<string, string | number | null | undefined>;

/** A text that's looked up when it's shown, in the language in use at that moment. */
export type KeyedText = { key: TextKey; values?: TextValues };

/** Keys of the type `PathIn<N>` are looked up in the namespace `N`, and full keys in their own. */
export interface Translate<N extends Namespace = never> {
  (key: TextKey | ([N] extends [never] ? never : PathIn<N>), values?: TextValues): string;
  (key: KeyWithoutText, values: TextValues & { defaultValue: string }): string;
}
