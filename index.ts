import { registerRootComponent } from "expo";
import { App } from "./src/app/App";
import { lazyScreen } from "./src/ui/navigation/lazyScreen";

/** Users must get to their money even if something that a browser extension added never loads. */
const MAX_LOADING_MS = 3000;

// Development builds show the app's widgets at /gallery. In release builds, the bundler drops this branch and its code.
if (
  process.env.EXPO_PUBLIC_GALLERY === "1" &&
  globalThis.location?.pathname.startsWith("/gallery")
) {
  const load = async () => (await import("./src/app/gallery/Gallery")).Gallery;
  registerRootComponent(lazyScreen(load));
} else if (globalThis.document?.readyState === "interactive") {
  // If a page is left before it has loaded, Safari doesn't fire "pagehide". The page then couldn't abort its IndexedDB
  // transactions, and the wallet's next page in the same tab could wait for them forever.
  const loaded = new Promise((resolve) => {
    addEventListener("load", resolve);
    setTimeout(resolve, MAX_LOADING_MS);
  });
  void loaded.then(() => registerRootComponent(App));
} else registerRootComponent(App);
