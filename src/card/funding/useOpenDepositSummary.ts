import { useNavigation } from "@react-navigation/native";
import { bn } from "@/base/amounts/decimal";
import { tokenAmount } from "@/chain/tokens/tokenAmount";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import type { FundingPurpose } from "./useFundingPlugin";

type Request = {
  /** Its address is missing when the service has none ready; so may be what it costs. */
  intent: { id: string; deposit_address?: string };
  /** Of the token. */
  subUnits: string;
  /** Whom the user pays, in his own words. */
  recipientNickname: string;
} & FundingPurpose;

/** From a request of the card service to the summary on which its deposit is paid. False when there is no way. */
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
