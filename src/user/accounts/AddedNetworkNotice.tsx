import { isAddedNetwork } from "@/base/config/networkModes";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { useCurrentAccountNetworkMode } from "./useUserStore";

type Props = { text: Extract<TextKey, `own:addedNetwork.${string}`> };

/** On a user-added network, warns about what doesn't work there or works differently. */
export function AddedNetworkNotice({ text }: Props) {
  const { t } = useTranslation();
  const network = useCurrentAccountNetworkMode();
  if (!isAddedNetwork(network)) return null;
  return <BalanceNotice tone="warning" message={t(text, { network })} />;
}
