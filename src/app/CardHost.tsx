import { useBrelCardStore } from "@/card/client/useBrelCardStore";
import { LazyComponent } from "./LazyComponent";

const loadHost = async () => (await import("@/card/prompts/Brel3DSHost")).Brel3DSHost;

/** Purchases with the card ask their questions over every screen, as soon as somebody is signed in. */
export function CardHost() {
  const hasSession = useBrelCardStore((state) => state.session !== undefined);
  return <LazyComponent load={loadHost} mayStart={hasSession} />;
}
