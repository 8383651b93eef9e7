import { useBrelRemitSettings } from "../access/useBrelRemitSettings";
import { OpenIntentChip } from "./BrelRemitIntentChip";

type Props = { signedIn: boolean; active?: boolean };

/** Above the cards: a remittance that isn't over, also when the service takes no new ones. */
export function BrelRemitEntry({ signedIn, active = true }: Props) {
  const { gated } = useBrelRemitSettings(signedIn);
  return signedIn && !gated && <OpenIntentChip isActive={active} />;
}
