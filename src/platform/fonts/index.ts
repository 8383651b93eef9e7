/*
 * Loads all given families through expo-font, from a shallow copy.
 */
import { loadAsync } from "expo-font";
import type { Fonts } from "./types";

export const fonts = { load: (files) => loadAsync({ ...files }) } satisfies Fonts;
