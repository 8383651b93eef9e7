/** The wallet whose settings are shown. */
export type SettingsSource = "norvane" | "vexa" | "other";

/** Parses the source from the address bar, which can contain anything. */
export const parseSource = (source: unknown): SettingsSource =>
  source === "vexa" || source === "other" ? source : "norvane";
