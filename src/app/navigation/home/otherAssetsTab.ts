import { loadedOnFirstUse } from "@/ui/parts/loadedOnFirstUse";

export const otherAssetsTab = loadedOnFirstUse(
  async () => (await import("./OtherAssetsWithSwaps")).OtherAssetsWithSwaps,
);
