import { useState } from "react";
import type { DecimalInput } from "@/base/amounts/decimal";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { getDefaultGasFee } from "../payment/feeRules";
import { useKelvFeeCheck } from "../payment/useKelvFeeCheck";
import { tokenAmount } from "./tokenAmount";

/**
 * How the network fee of a token transfer is paid: in KELV or, if the remote configuration offers it, at a fixed price
 * in the token, while a sponsor pays the KELV. If the account doesn't have enough KELV, paying in the token is
 * preselected.
 */
export function useNvtGaslessChoice(identifier: string, unitScale: DecimalInput) {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  // Read from the store, since the remote configuration may arrive after the screen has opened.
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
    /** Why the fee can't be paid, if there's a reason to show. */
    feeProblem: useGasless ? undefined : kelv.problem,
  };
}
