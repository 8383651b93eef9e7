import { useState } from "react";
import type { DecimalInput } from "@/base/amounts/decimal";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { getDefaultGasFee } from "../payment/feeRules";
import { useKelvFeeCheck } from "../payment/useKelvFeeCheck";
import { tokenAmount } from "./tokenAmount";

/**
 * In what the network fee of a token transfer is paid: in KELV, or, where the remote configuration offers it, at a
 * fixed price in the token itself, with a sponsor paying the KELV. Whoever lacks the KELV has that chosen for him.
 */
export function useNvtGaslessChoice(identifier: string, unitScale: DecimalInput) {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  // The remote configuration may arrive after the screen.
  const defaultGasFee = useServerConfigStore(() => getDefaultGasFee(account));
  const offer = useServerConfigStore((state) =>
    state.serverConfig?.nvtConfig?.find((entry) => entry.identifier === identifier),
  );
  const kelv = useKelvFeeCheck(defaultGasFee);

  const isGaslessVisible = !!account?.detectorRootKey && offer?.isGaslessTriggerVisible === true;
  const scope = [isGaslessVisible, account?.shortAddress, networkMode, identifier].join("|");
  const [choice, setChoice] = useState<{ scope: string; useGasless: boolean }>();
  if (choice && choice.scope !== scope) setChoice(undefined);
  const chosen = choice?.scope === scope ? choice.useGasless : kelv.shortfall !== undefined;
  const useGasless = isGaslessVisible && chosen;

  const fixedFee = String(offer?.fixedFee ?? 0);
  return {
    isGaslessVisible,
    useGasless,
    setUseGasless: (value: boolean) => setChoice({ scope, useGasless: value }),
    /** In sub-units of the token. */
    fixedFee,
    /** In tokens. */
    fixedFeeText: tokenAmount(fixedFee, unitScale).toFixed(),
    /** In KELV. */
    defaultGasFee,
    isKelvBalanceKnown: kelv.isKnown,
    canPayFee: useGasless || kelv.canPay,
    kelvGasShortfall: useGasless ? undefined : kelv.shortfall,
    /** Why the fee can't be paid, if there is something to say. */
    feeProblem: useGasless ? undefined : kelv.problem,
  };
}
