import { registerRootComponent } from "expo";
import { App } from "./src/app/App";
import { lazyScreen } from "./src/ui/navigation/lazyScreen";

// Builds for developers show every widget at /gallery. In others the bundler drops the branch with its code.
if (
  process.env.EXPO_PUBLIC_GALLERY === "1" &&
  globalThis.location?.pathname.startsWith("/gallery")
) {
  const load = async () => (await import("./src/app/gallery/Gallery")).Gallery;
  registerRootComponent(lazyScreen(load));
} else registerRootComponent(App);
