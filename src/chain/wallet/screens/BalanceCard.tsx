import { memo } from "react";
import { bn } from "@/base/amounts/decimal";
import { formatOverviewBalance, toCoins } from "@/base/amounts/kelv";
import { PrivacyLevel } from "@/base/config/constants";
import { useTranslation } from "@/i18n/useTranslation";
import {
  CoinCard,
  CoinCardAddress,
  CoinCardAmount,
  coinCardStyle,
  KELV_GRADIENT,
} from "@/ui/home/CoinCard";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import type { UserAccount } from "@/user/accounts/account";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";

const KIND_TEXT = {
  [PrivacyLevel.fullPrivacy]: "accountOverview.dazAccountFullyPrivateAccount",
  [PrivacyLevel.pseudonym]: "accountOverview.dazAccount",
} as const;

type Props = {
  account: UserAccount;
  /** In KELV sub-units. Undefined until the node reports it. */
  totalBalance: string | undefined;
  kelvPrice: string | undefined;
  /** In tokens, each worth a dollar. Undefined until it's known. */
  dolvAmount: string | undefined;
};

/** The account's value in dollars, and its address. */
export const BalanceCard = memo(function BalanceCard({
  account,
  totalBalance,
  kelvPrice,
  dolvAmount,
}: Props) {
  const { t } = useTranslation("wallet");
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const isLegacy = useIsLegacy();
  const { shortAddress = "" } = account;
  const level = "privacyLevel" in account ? account.privacyLevel : undefined;
  const kind = isLegacy ? "accountOverview.legacyAccount" : level && KIND_TEXT[level];
  const dollars = bn(toCoins(totalBalance))
    .times(bn(kelvPrice))
    .plus(dolvAmount ?? 0);
  // Show the total only once every part of it is known. A partial one would look as if money were missing.
  const isKnown = bn(kelvPrice).gt(0) && dolvAmount !== undefined;
  const worth = isKnown ? `$${maskValue(formatOverviewBalance(dollars), isHidden)}` : "—";
  return (
    <CoinCard label={t("accountOverview.chainLabel")} logo="norvane" colors={KELV_GRADIENT}>
      <CoinCardAmount isAmount={!!totalBalance}>
        {totalBalance ? worth : t("accountOverview.syncingAccount")}
      </CoinCardAmount>
      <CoinCardAddress label={t("common:address")} address={shortAddress} />
      {kind && <Text style={coinCardStyle.chip}>{t(kind)}</Text>}
    </CoinCard>
  );
});
