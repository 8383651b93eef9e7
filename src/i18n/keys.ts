import type { englishCatalogue } from "./en-US/catalogue";
import type { englishNotices } from "./ownNotices";

/** The shape of every language: exactly the English keys. */
type Catalogue = typeof englishCatalogue;
export type Namespace = keyof Catalogue;

/** All that is fetched of a language. */
export type LanguageTexts = Catalogue & { own: typeof englishNotices };

type Paths<Group> = {
  [Name in keyof Group & string]: Group[Name] extends string
    ? Name
    : `${Name}.${Paths<Group[Name]>}`;
}[keyof Group & string];

type PathsByNamespace = { [N in Namespace]: Paths<Catalogue[N]> };

/** A key without its namespace, as a screen that is bound to one names it. */
export type PathIn<N extends Namespace> = PathsByNamespace[N];

/** A full key: namespace, colon, path. Tables of captions hold these. */
export type TextKey =
  | { [N in Namespace]: `${N}:${PathsByNamespace[N]}` }[Namespace]
  | `own:${Paths<typeof englishNotices>}`;

/** Keys that no catalogue holds: every call brings its English words along as the default text. */
export type KeyWithoutText =
  | `miningBuy:insufficient.${"title" | "subtitle" | "token" | "amount" | "balance" | "from" | "to" | "order" | "note"}`
  | "miningBuy:nvtSendTitle"
  | "tradeAndEarn:dashboard.stakingOverview"
  | "wallet:send.requiredAddress";

export type TextValues = Record<string, string | number | null | undefined>;

/** A text that is looked up where it shows, in the language of that moment. */
export type KeyedText = { key: TextKey; values?: TextValues };

/** `PathIn<N>` is looked up in the bound namespace, a full key in the one that it names. */
export interface Translate<N extends Namespace = never> {
  (key: TextKey | ([N] extends [never] ? never : PathIn<N>), values?: TextValues): string;
  (key: KeyWithoutText, values: TextValues & { defaultValue: string }): string;
}
