import { useIsFocused } from "@react-navigation/native";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { useVexaAccountQuery } from "./vexaQueries";

/**
 * Whether the current account has no VEXA for the layer-2 chain's fees, so that tokens would be stuck there. False
 * while the balance isn't known.
 */
export function useLacksVexa(): boolean {
  const wallet = useVexaAccount(useCurrentAccount()?.name);
  const { data } = useVexaAccountQuery(wallet?.address ?? "", useIsFocused());
  return data?.balance === "0";
}
