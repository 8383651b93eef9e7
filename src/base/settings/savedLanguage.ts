import { i18n } from "@/i18n/i18n";
import { storage } from "../storage/storage";

export const SETTINGS_STORE = "app-settings-storage";

/**
 * Fetches the texts of the user's language ahead of the settings, and for a window that may not open them. English
 * stays where it can't be told or fetched.
 */
export async function fetchSavedLanguage(): Promise<void> {
  try {
    const saved = JSON.parse((await storage.getItem(SETTINGS_STORE)) ?? "{}") as {
      state?: { lang?: unknown };
    };
    const lang = saved.state?.lang;
    if (typeof lang === "string") await i18n.changeLanguage(lang);
  } catch {
    // Whoever opens the settings tries again, and says so.
  }
}
