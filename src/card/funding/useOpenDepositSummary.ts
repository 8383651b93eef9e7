import { useNavigation } from "@react-navigation/native";
import { bn } from "@/base/amounts/decimal";
import { tokenAmount } from "@/chain/tokens/tokenAmount";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import type { FundingPurpose } from "./useFundingPlugin";

type Request = {
  /** `deposit_address` is missing if the service has none ready. */
  intent: { id: string; deposit_address?: string };
  /** The amount, in the token's smallest units. */
  subUnits: string;
  /** The recipient's name, as shown to the user. */
  recipientNickname: string;
} & FundingPurpose;

/**
 * Returns a function that opens the summary where the user pays an intent's deposit. It returns false if the deposit
 * can't be paid.
 */
export function useOpenDepositSummary(identifier: string, token: NvtItem | null | undefined) {
  const navigation = useNavigation();
  return ({ intent, subUnits, recipientNickname, ...purpose }: Request): boolean => {
    const { id, deposit_address: recipient } = intent;
    if (!recipient || !token || !bn(subUnits).gt(0)) return false;
    const unitScale = Number(token.unitScale ?? 1);
    navigation.navigate("nvtSendSummary", {
      identifier,
      symbol: token.symbol ?? "TOVI",
      unitScale,
      amountDisplay: tokenAmount(subUnits, unitScale).toFixed(),
      amountSubUnit: subUnits,
      recipient,
      recipientNickname,
      returnTo: "card",
      order: { kind: "cardFunding", id, ...purpose },
    });
    return true;
  };
}
