import { useBrelCardStore } from "@/card/client/useBrelCardStore";
import { LazyComponent } from "./LazyComponent";

const loadHost = async () => (await import("@/card/prompts/Brel3DSHost")).Brel3DSHost;

/** The confirmation of card purchases, which can open over any screen once the user is signed in to the card. */
export function CardHost() {
  const hasSession = useBrelCardStore((state) => state.session !== undefined);
  return <LazyComponent load={loadHost} mayStart={hasSession} />;
}
