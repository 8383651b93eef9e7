import { lazyScreen } from "@/ui/parts/loadedOnFirstUse";

export const otherAssetsTab = lazyScreen(
  async () => (await import("./OtherAssetsWithSwaps")).OtherAssetsWithSwaps,
);
