import { getCountries, getCountryCallingCode } from "libphonenumber-js/core";
import metadata from "libphonenumber-js/metadata.min.json";

/** By country code. Digits without "+". */
export const DIAL_CODES: ReadonlyMap<string, string> = new Map(
  getCountries(metadata).map((code) => [code, getCountryCallingCode(code, metadata)]),
);
