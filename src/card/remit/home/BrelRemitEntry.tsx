import { useBrelRemitSettings } from "../access/useBrelRemitSettings";
import { OpenIntentChip } from "./BrelRemitIntentChip";

type Props = { signedIn: boolean; active?: boolean };

/** Shows the open remittance above the cards, even if the service doesn't accept new ones. */
export function BrelRemitEntry({ signedIn, active = true }: Props) {
  const { gated } = useBrelRemitSettings(signedIn);
  return signedIn && !gated && <OpenIntentChip isActive={active} />;
}
