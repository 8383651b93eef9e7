import { lazyScreen } from "@/ui/navigation/lazyScreen";

export const otherAssetsTab = lazyScreen(
  async () => (await import("./OtherAssetsWithSwaps")).OtherAssetsWithSwaps,
);
