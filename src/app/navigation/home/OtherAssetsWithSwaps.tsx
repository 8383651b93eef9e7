import { OtherAssets } from "@/otherassets/screens/OtherAssets";
import { SwapBannersSlot } from "@/swap/screens/SwapBannersSlot";

/** The Other Assets tab, with the banners of its swaps. */
export const OtherAssetsWithSwaps = () => <OtherAssets banners={<SwapBannersSlot />} />;
