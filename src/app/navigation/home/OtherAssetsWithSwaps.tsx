import { OtherAssets } from "@/otherassets/screens/OtherAssets";
import { SwapBannersSlot } from "@/swap/screens/SwapBannersSlot";

/** The tab of the other assets, with the swaps that run beside them. */
export const OtherAssetsWithSwaps = () => <OtherAssets banners={<SwapBannersSlot />} />;
