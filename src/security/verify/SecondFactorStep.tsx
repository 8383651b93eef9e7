import { useState } from "react";
import { Keyboard } from "react-native";
import { AuthenticatorStep } from "./AuthenticatorStep";
import { PasskeyStep } from "./PasskeyStep";
import { useSecondFactor, type SecondFactorMethod } from "./useSecondFactor";

type Props = {
  /** Called once, and never after the step has been closed. */
  onVerified: () => void;
  allowCrossDeviceRecovery?: boolean;
};

/** Asks for the second factor that the user has set up. */
export function SecondFactorStep({ onVerified, allowCrossDeviceRecovery = true }: Props) {
  const { methods } = useSecondFactor();
  const [method, setMethod] = useState<SecondFactorMethod>(methods[0] ?? "totp");
  const switchTo = (other: SecondFactorMethod) =>
    methods.includes(other)
      ? () => {
          Keyboard.dismiss();
          setMethod(other);
        }
      : undefined;
  return method === "totp" ? (
    <AuthenticatorStep onVerified={onVerified} onUsePasskey={switchTo("crossDevice")} />
  ) : (
    <PasskeyStep
      onVerified={onVerified}
      onUseCode={switchTo("totp")}
      allowRecovery={allowCrossDeviceRecovery}
    />
  );
}
