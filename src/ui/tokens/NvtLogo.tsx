import { isDOLVIdentifier } from "@/base/config/dolv";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { Coin } from "./coin";
import { CoinFace } from "./CoinFace";
import { OWN_COINS } from "./ownCoins";

/** The icon of a user token. Only the dollar token has its own. */
export const useNvtCoin = (identifier: string): Coin =>
  OWN_COINS[useServerConfigStore(() => isDOLVIdentifier(identifier)) ? "dolv" : "userToken"];

export const NvtLogo = ({ identifier, size = 40 }: { identifier: string; size?: number }) => (
  <CoinFace coin={useNvtCoin(identifier)} size={size} />
);
