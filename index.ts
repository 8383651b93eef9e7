import { registerRootComponent } from "expo";
import { App } from "./src/app/App";
import { lazyScreen } from "./src/ui/navigation/lazyScreen";

// Development builds show the app's widgets at /gallery. In release builds, the bundler drops this branch and its code.
if (
  process.env.EXPO_PUBLIC_GALLERY === "1" &&
  globalThis.location?.pathname.startsWith("/gallery")
) {
  const load = async () => (await import("./src/app/gallery/Gallery")).Gallery;
  registerRootComponent(lazyScreen(load));
} else registerRootComponent(App);
