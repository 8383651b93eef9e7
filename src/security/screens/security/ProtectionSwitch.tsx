import type { ComponentProps } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "@/ui/confirm/useConfirm";
import type { ModalName } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { VerifyPasscodeModal } from "../../verify/VerifyPasscodeModal";
import { SwitchRow } from "./rows";

type Props = Omit<ComponentProps<typeof SwitchRow>, "onPress"> & {
  setIsOn: (isOn: boolean) => void;
  /** Asked before it goes off. */
  question: { title: string; message: string; confirmText: string };
  /** What the user must show before it goes off. */
  verification: Omit<ComponentProps<typeof VerifyPasscodeModal>, "modalName" | "onVerified">;
  modalName: ModalName;
};

/** Goes on with one press; off only after a yes and a verification. */
export function ProtectionSwitch({ setIsOn, question, verification, modalName, ...row }: Props) {
  const { t } = useTranslation("common");
  const confirm = useConfirm();
  const { open } = useModal(modalName);
  const press = async () => {
    if (!row.isOn) return setIsOn(true);
    if (await confirm({ ...question, cancelText: t("cancel"), destructive: true })) open();
  };
  return (
    <>
      <SwitchRow {...row} onPress={press} />
      <VerifyPasscodeModal
        {...verification}
        modalName={modalName}
        onVerified={() => setIsOn(false)}
      />
    </>
  );
}
