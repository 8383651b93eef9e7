import { i18n } from "@/i18n/i18n";
import { storage } from "../storage/storage";

export const SETTINGS_STORE = "app-settings-storage";

/**
 * Loads the translations of the user's language without waiting for the settings, which aren't loaded at all while the
 * wallet is open in another window. Falls back to English if the language is unknown or can't be loaded.
 */
export async function fetchSavedLanguage(): Promise<void> {
  try {
    const saved = JSON.parse((await storage.getItem(SETTINGS_STORE)) ?? "{}") as {
      state?: { lang?: unknown };
    };
    const lang = saved.state?.lang;
    if (typeof lang === "string") await i18n.changeLanguage(lang);
  } catch {
    // The settings try again once they're loaded, and log any error.
  }
}
