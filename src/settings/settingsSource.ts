/** The wallet whose settings are shown. */
export type SettingsSource = "norvane" | "vexa" | "other";

/** Reads what may stand in an address bar. */
export const parseSource = (source: unknown): SettingsSource =>
  source === "vexa" || source === "other" ? source : "norvane";
