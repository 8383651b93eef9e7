import { isDOLVIdentifier } from "@/app/base/config/dolv";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { CoinFace } from "./CoinFace";
import { OWN_COINS } from "./ownCoins";

/** The picture of a user token; only the dollar token has one of its own. */
export function NvtLogo({ identifier, size = 40 }: { identifier: string; size?: number }) {
  const isDOLV = useServerConfigStore(() => isDOLVIdentifier(identifier));
  return <CoinFace coin={isDOLV ? OWN_COINS.dolv : OWN_COINS.userToken} size={size} />;
}
