/*
 * Shows one account as a row labelled with the kind of its address, and passes a long press on as
 * `drag` and the end of the press as `drop`.
 */
import {
  isDAZFullPrivacyAddress,
  isDAZPseudonymAddress,
  isDAZPseudonymCTAddress,
  isLegacyAddress,
} from "@/base/addresses/addresses";
import { AccountRow } from "@/ui/accounts/AccountRow";

type Props = {
  userName: string;
  /** The short address. */
  address: string;
  isInUse: boolean;
  onPress: () => void;
  drag: () => void;
  drop: () => void;
};

/**
 * The first match wins, and an address that matches none gets an empty label.
 */
function kindOf(address: string): string {
  if (isLegacyAddress(address)) return "Legacy";
  if (isDAZFullPrivacyAddress(address)) return "Shielded";
  return isDAZPseudonymAddress(address) || isDAZPseudonymCTAddress(address) ? "KELV/Tovi" : "";
}

export const SelectAccountItem = ({ address, drag, drop, ...row }: Props) => (
  <AccountRow
    {...row}
    address={address}
    kind={kindOf(address)}
    onLongPress={drag}
    onPressOut={drop}
  />
);
