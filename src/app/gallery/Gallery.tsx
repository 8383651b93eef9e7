/*
 * Shows sample pages of widgets in a browser, chosen by the address. Moving between pages is a
 * full page load, so each one starts with fresh component state, and `Gallery` reads the address
 * again when it renders. The one exception is the cloud backup entry, which swaps the gallery for
 * the real app without a reload.
 */
import { useState, type ComponentType } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { LayerHost } from "@/ui/layer/LayerHost";
import { SCREEN_PADDING, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { ToastHost } from "@/ui/toast/ToastHost";
import { App } from "../App";
import { loadFonts } from "../useLoadFontsAndSplashScreen";
import { openSampleFolder } from "./sampleFolder";
import { Accounts } from "./pages/Accounts";
import { Buttons } from "./pages/Buttons";
import { Dialogs } from "./pages/Dialogs";
import { Fields } from "./pages/Fields";
import { Icons } from "./pages/Icons";
import { List } from "./pages/List";
import { Notices } from "./pages/Notices";
import { OtherAssets } from "./pages/OtherAssets";
import { Sending } from "./pages/Sending";
import { Sheets } from "./pages/Sheets";
import { Summary } from "./pages/Summary";
import { Tokens } from "./pages/Tokens";

// The pages don't wait for the fonts. A failed load is swallowed here, so it doesn't surface as an
// unhandled rejection and the gallery still shows.
loadFonts().catch(() => undefined);

/** Each page is at /gallery/<name>, where the journeys take their screenshots. */
const PAGES: Record<string, ComponentType> = {
  buttons: Buttons,
  fields: Fields,
  notices: Notices,
  icons: Icons,
  tokens: Tokens,
  summary: Summary,
  sending: Sending,
  accounts: Accounts,
  otherAssets: OtherAssets,
  sheets: Sheets,
  dialogs: Dialogs,
  list: List,
};

/** Shows many of the app's widgets in their different states, for developers who change one. */
export function Gallery() {
  // `/gallery/buttons` splits into an empty part, `gallery` and `buttons`, so index 2 is the
  // page's name. For `/gallery` there is no such part and the name is empty.
  const name = window.location.pathname.split("/")[2] ?? "";
  // `hasOwn` keeps an address such as `/gallery/constructor` from finding an inherited member and
  // rendering it. An unknown name leaves `Page` undefined, which shows the contents instead.
  const Page = Object.hasOwn(PAGES, name) ? PAGES[name] : undefined;
  const { colorScheme } = useColorMode();
  const [isWallet, setIsWallet] = useState(false);
  // The order counts: the folder is opened and the address changed before the state change mounts
  // `App`. `replaceState` doesn't load the page, so what has been set up in memory is still there.
  const openBackup = () => {
    openSampleFolder();
    window.history.replaceState(null, "", "/icloudBackup");
    setIsWallet(true);
  };
  // Replaces the gallery with its layer and toast hosts. Nothing sets `isWallet` back, so only a
  // new page load leads out of the app again.
  if (isWallet) return <App />;
  return (
    <SafeAreaProvider>
      <LayerHost>
        <View style={[styles.page, { backgroundColor: colorScheme.background }]}>
          <Bar title={Page ? name : "Gallery"} isInside={Page !== undefined} />
          {Page ? <Page /> : <Contents onBackup={openBackup} />}
        </View>
      </LayerHost>
      <ToastHost />
    </SafeAreaProvider>
  );
}

/**
 * The back button shows only inside a page. The theme button changes the app's own setting, not a
 * state of the gallery.
 */
function Bar({ title, isInside }: { title: string; isInside: boolean }) {
  const { colorMode, colorScheme } = useColorMode();
  const tint = colorScheme.lightestGray;
  // Starts from the mode in effect, so the first tap always changes something: if the system's
  // dark mode applies, it stores `light`, which from then on goes before the system's.
  const flip = () =>
    useAppSettingsStore.getState().setColorMode(colorMode === "dark" ? "light" : "dark");
  return (
    <View style={styles.bar}>
      {isInside && (
        <IconTouch aria-label="All pages" onPress={() => window.location.assign("/gallery")}>
          <LineIcon name="back" size={20} color={tint} />
        </IconTouch>
      )}
      <Text variant="h3" style={[styles.title, { color: tint }]}>
        {title}
      </Text>
      <IconTouch aria-label="Dark or light" onPress={flip}>
        <LineIcon name={colorMode === "dark" ? "moon" : "sun"} size={20} color={tint} />
      </IconTouch>
    </View>
  );
}

/**
 * The links come from the keys of `PAGES`, so a page added there gets its link and its address at
 * once.
 */
const Contents = ({ onBackup }: { onBackup: () => void }) => (
  <ScrollView contentContainerStyle={styles.contents}>
    {Object.keys(PAGES).map((name) => (
      <Pressable
        key={name}
        role="link"
        style={styles.link}
        onPress={() => window.location.assign(`/gallery/${name}`)}
      >
        <Text variant="h3">{name}</Text>
      </Pressable>
    ))}
    <Pressable role="button" style={styles.link} onPress={onBackup}>
      <Text variant="h3">Cloud backup with a sample folder</Text>
    </Pressable>
  </ScrollView>
);

const styles = StyleSheet.create({
  page: { flex: 1 },
  bar: { flexDirection: "row", alignItems: "center", paddingHorizontal: 8 },
  title: { flex: 1, paddingHorizontal: 8 },
  contents: { paddingHorizontal: SCREEN_PADDING },
  link: { minHeight: TOUCH_SIZE, justifyContent: "center" },
});
