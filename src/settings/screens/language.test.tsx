import { NavigationRouteContext } from "@react-navigation/native";
import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { SafeAreaProvider } from "react-native-safe-area-context";
import type * as Settings from "@/base/settings/useAppSettingsStore";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import type * as Texts from "@/i18n/i18n";
import { LayerHost } from "@/ui/layer/LayerHost";
import { Preferences } from "./Preferences";
import { TermsOfService } from "./TermsOfService";

// A second language with only a few translations. Everything else falls back to English.
jest.mock("@/i18n/resources", () => ({
  resources: {
    es: () =>
      Promise.resolve({
        common: {},
        settings: { language: "Idioma", termsOfService: { privacyPolicy: "Privacidad" } },
      }),
  },
}));

test("a new language applies to all open screens immediately, and after a restart", async () => {
  await useAppSettingsStore.persist.whenLoaded();
  render(
    <SafeAreaProvider>
      <LayerHost>
        <NavigationRouteContext value={{ key: "preferences", name: "preferences" }}>
          <Preferences />
        </NavigationRouteContext>
        <TermsOfService />
      </LayerHost>
    </SafeAreaProvider>,
  );
  await userEvent.click(await screen.findByText("Language"));
  await userEvent.click(await screen.findByRole("radio", { name: "Español" }));
  await screen.findByText("Idioma");
  screen.getByText("2. Privacidad");
  screen.getByText("1. Acceptance of Terms");
  screen.getByText("Español");

  await useAppSettingsStore.persist.flush();
  jest.resetModules();
  const { i18n } = require("@/i18n/i18n") as typeof Texts;
  const next = require("@/base/settings/useAppSettingsStore") as typeof Settings;
  await next.useAppSettingsStore.persist.whenLoaded();
  await waitFor(() => expect(i18n.language).toBe("es"));
});
