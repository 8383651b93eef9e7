import { registerRootComponent } from "expo";
import { App } from "./src/app/App";
import { loadedOnFirstUse } from "./src/ui/parts/loadedOnFirstUse";

// Builds for developers show every widget at /gallery. In others the bundler drops the branch with its code.
if (
  process.env.EXPO_PUBLIC_GALLERY === "1" &&
  globalThis.location?.pathname.startsWith("/gallery")
) {
  const load = async () => (await import("./src/app/gallery/Gallery")).Gallery;
  registerRootComponent(loadedOnFirstUse(load));
} else registerRootComponent(App);
