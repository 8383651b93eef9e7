import { useReducer } from "react";
import { OtherAssetsSetup } from "@/otherassets/setup/OtherAssetsSetup";
import { PickAccountSheet } from "@/ui/accounts/PickAccountSheet";
import { Button } from "@/ui/buttons/Button";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";

const MODAL = MODAL_NAMES.SELECT_OTHER_ASSETS_ACCOUNT;
const ROWS = [
  { name: "Savings", address: "0x9858EfFD232B4033E47d90003D41EC34EcaEda94" },
  { name: "Just being created", address: "" },
  { name: "No wallets yet", note: "Not created" },
  { name: "An account with a long name", address: "TUEZSdKsoDHQMeZwihtdoBiN46zxhGWYdH" },
  { name: "Fifth", note: "Not created" },
  { name: "Sixth", note: "Not created" },
];

/** The page that sets up the wallets on other chains, and the sheet for choosing an account. */
export function OtherAssets() {
  const { open } = useModal(MODAL);
  const [isOpening, change] = useReducer((was: boolean) => !was, false);
  return (
    <>
      <Button onPress={open}>PickAccountSheet</Button>
      <OtherAssetsSetup loading={isOpening} onCreateFromKelv={change} />
      <PickAccountSheet
        modalName={MODAL}
        title="Select Other Assets Account"
        kind="Other Assets"
        rows={ROWS}
        nameInUse="Savings"
        onChoose={() => undefined}
      />
    </>
  );
}
