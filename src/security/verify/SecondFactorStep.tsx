import { useState } from "react";
import { Keyboard } from "react-native";
import { AuthenticatorStep } from "./AuthenticatorStep";
import { PasskeyStep } from "./PasskeyStep";
import { useSecondFactor, type SecondFactorMethod } from "./useSecondFactor";

type Props = {
  /** Called once. Whatever is answered after the step has gone is dropped. */
  onVerified: () => void;
  allowCrossDeviceRecovery?: boolean;
};

/** The user shows that they hold what they set up beyond the passcode. */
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
