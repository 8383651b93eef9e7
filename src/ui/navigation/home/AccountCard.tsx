/*
 * Shows a balance, its value in dollars, the price of one coin and the short address on a
 * gradient. Balance and price come from two separate queries, so either can be there first:
 * without a balance the card says that the account is syncing, and without a price the whole price
 * line is left out.
 */
import { useIsFocused } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/app/base/addresses/addresses";
import { bn } from "@/app/base/amounts/decimal";
import { formatKelv, formatOverviewBalance, toCoins } from "@/app/base/amounts/kelv";
import {
  TRUNCATE_ADDRESS_END_CHARS,
  TRUNCATE_ADDRESS_START_CHARS,
} from "@/app/base/config/constants";
import { AppColors } from "@/app/base/theme/palette";
import type { UserAccount } from "@/chain/accounts/account";
import { useCurrentStatus } from "@/chain/accounts/currentStatus";
import { useGetUnitKelvPrice } from "@/chain/price/kelvPriceQueries";
import { useTranslation } from "@/i18n/useTranslation";
import { CopyButton } from "@/ui/kit/copy/CopyButton";
import { GradientFill } from "@/ui/kit/gradient/GradientFill";
import { RADIUS } from "@/ui/kit/measures/measures";
import { BalanceEyeToggle } from "@/ui/kit/preferences/BalanceEyeToggle";
import { maskValue } from "@/ui/kit/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/kit/preferences/useUIPreferencesStore";
import { Text } from "@/ui/kit/text/Text";

/** What the account holds, what that is worth, and where to send coins to it. */
export function AccountCard({ account }: { account: UserAccount }) {
  const { t } = useTranslation("wallet");
  // A change of focus rerenders the card and so reaches both queries.
  const isInView = useIsFocused();
  // The balance belongs to the current account, whereas the address below comes from the `account`
  // prop. The two match only if the card is given the current account.
  const balance = useCurrentStatus(isInView).data?.totalBalance;
  const price = useGetUnitKelvPrice(isInView);
  // Applies to the balance and its value in dollars. The price of one coin stays readable, since
  // it reveals nothing about the account.
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  // An account can lack a short address, and the default gives the shortening and the copy button
  // a string even then.
  const { shortAddress = "" } = account;
  // For the value in dollars, the balance is first converted to coins, then multiplied by the
  // price and only then formatted: 20 coins at a price of 0.05 are worth 1 dollar. If the price
  // arrives before the balance, the line shows the price alone.
  return (
    <View style={styles.card}>
      <GradientFill
        direction="diagonal"
        colors={[AppColors.gradientKelvStart, AppColors.gradientKelvMid, AppColors.gradientKelvEnd]}
      />
      <Text style={styles.chain}>{t("accountOverview.chainLabel")}</Text>
      <View style={styles.line}>
        <Text
          numberOfLines={1}
          adjustsFontSizeToFit
          style={balance ? styles.balance : styles.syncing}
        >
          {balance
            ? `${maskValue(formatKelv(balance), isHidden)} KELV`
            : t("accountOverview.syncingAccount")}
        </Text>
        <BalanceEyeToggle />
      </View>
      {price && (
        <Text style={styles.price}>
          {balance &&
            `$${maskValue(formatOverviewBalance(bn(toCoins(balance)).times(price)), isHidden)}  ·  `}
          1 KELV = ${price}
        </Text>
      )}
      <View style={styles.line}>
        <Text numberOfLines={1} style={styles.address}>
          {t("common:address")}:{" "}
          {truncateWalletAddress(
            shortAddress,
            TRUNCATE_ADDRESS_START_CHARS,
            TRUNCATE_ADDRESS_END_CHARS,
          )}
        </Text>
        <CopyButton value={shortAddress} size={16} color={AppColors.white} />
      </View>
    </View>
  );
}

/**
 * `overflow` clips the gradient to the rounded corners. `flexShrink` lets a long balance or
 * address give way, so that the button beside it stays on the card.
 */
const styles = StyleSheet.create({
  card: { overflow: "hidden", padding: 20, gap: 4, borderRadius: RADIUS.dialog },
  chain: {
    color: AppColors.white,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 12,
    letterSpacing: 1,
    textTransform: "uppercase",
  },
  line: { flexDirection: "row", alignItems: "center", gap: 4 },
  balance: {
    flexShrink: 1,
    color: AppColors.white,
    fontFamily: "SpaceGrotesk_600",
    fontSize: 28,
    lineHeight: 36,
  },
  syncing: { flexShrink: 1, color: AppColors.white, fontFamily: "Manrope_500", fontSize: 16 },
  price: { color: AppColors.white, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  address: { flexShrink: 1, color: AppColors.white, fontFamily: "IBMPlexMono", fontSize: 13 },
});
