// Removes from Node.js what the phone's JavaScript engine lacks, so that the app's code meets the same limits as on a
// phone.
const AVAILABLE_GLOBALS = [
  "Object Function Array Number Boolean String Symbol BigInt Date RegExp Math JSON Intl Proxy Reflect Promise",
  "Map Set WeakMap WeakSet WeakRef FinalizationRegistry ArrayBuffer DataView Int8Array Uint8Array",
  "Uint8ClampedArray Int16Array Uint16Array Int32Array Uint32Array Float32Array Float64Array BigInt64Array",
  "BigUint64Array Error AggregateError EvalError RangeError ReferenceError SyntaxError TypeError URIError",
  "parseFloat parseInt isNaN isFinite NaN Infinity undefined eval escape unescape decodeURI encodeURI",
  "decodeURIComponent encodeURIComponent globalThis global console TextEncoder",
  "setTimeout clearTimeout setInterval clearInterval",
];

const MISSING_METHODS: readonly (readonly [object, string])[] = [
  [Intl, "DisplayNames ListFormat PluralRules RelativeTimeFormat Segmenter Locale DurationFormat"],
  [Array.prototype, "toSorted toReversed toSpliced with"],
  [Set.prototype, "union intersection difference symmetricDifference isSubsetOf"],
  [String.prototype, "isWellFormed toWellFormed"],
  [Promise, "withResolvers try"],
  [Array, "fromAsync"],
  [Object, "groupBy"],
  [Map, "groupBy"],
];

/** Affects the whole process and can't be undone. First import any modules that need what this removes. */
export function removeMissingGlobals(): void {
  const available = new Set(AVAILABLE_GLOBALS.flatMap((names) => names.split(" ")));
  for (const name of Object.getOwnPropertyNames(globalThis)) {
    if (!available.has(name)) Reflect.deleteProperty(globalThis, name);
  }
  for (const [owner, names] of MISSING_METHODS) {
    for (const name of names.split(" ")) Reflect.deleteProperty(owner, name);
  }
}
