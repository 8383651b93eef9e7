import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { useAirdropPendingSwapIds } from "@/otherassets/store/useAirdropStore";
import { useActiveSwapWatch } from "@/swap/banners/swapWatch";
import { isThorchainBannerId } from "@/swap/relay/bannerIds";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useActiveSwapIds } from "@/user/otherAssets/useOtherAssetsStore";
import { useAirdropToast } from "./useAirdropToast";

const MAX_WATCHED = 3;

/** Tells the user about new rewards. Also watches active swaps, which may earn one once they're completed. */
export function AirdropSuccessBanner() {
  const { t } = useTranslation("trade");
  const { colorScheme } = useColorMode();
  const { toast, dismiss } = useAirdropToast();
  const accountName = useCurrentAccount()?.name ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const pending = useAirdropPendingSwapIds(accountName, networkMode);
  const watched = useActiveSwapIds(accountName, networkMode)
    .filter((id) => !pending.includes(id) && !isThorchainBannerId(id))
    .slice(-MAX_WATCHED);
  return (
    <>
      {watched.map((swapId) => (
        <SwapWatch key={swapId} accountName={accountName} swapId={swapId} />
      ))}
      {toast && (
        <View
          accessibilityLiveRegion="polite"
          style={[styles.card, { backgroundColor: colorScheme.successBg }]}
        >
          <View style={styles.mark}>
            <LineIcon name="check" size={18} color={AppColors.white} />
          </View>
          <View style={styles.texts}>
            <Text style={[styles.title, { color: colorScheme.lightestGray }]}>
              {t("airdrop.bannerTitle")}
            </Text>
            <View style={styles.reward}>
              <LineIcon name="gift" size={14} color={colorScheme.successText} />
              <Text numberOfLines={1} style={[styles.text, { color: colorScheme.lightestGray }]}>
                {t("airdrop.bannerReceived", {
                  amount: toast.rewardAmount,
                  asset: toast.rewardAsset,
                })}
              </Text>
            </View>
          </View>
          <IconTouch aria-label={t("wallet:swap.close")} onPress={dismiss}>
            <LineIcon name="close" size={16} color={colorScheme.grayPrimary} />
          </IconTouch>
        </View>
      )}
    </>
  );
}

/** Polls an active swap. Once it's completed, the app starts to check for its reward. */
function SwapWatch({ accountName, swapId }: { accountName: string; swapId: string }) {
  useActiveSwapWatch(accountName, swapId);
  return null;
}

const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingLeft: 14,
    paddingVertical: 10,
    borderWidth: 1,
    borderColor: AppColors.successText,
    borderRadius: RADIUS.card,
  },
  mark: {
    width: 32,
    height: 32,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 16,
    backgroundColor: AppColors.successText,
  },
  texts: { flex: 1, gap: 2 },
  title: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  reward: { flexDirection: "row", alignItems: "center", gap: 6 },
  text: { flexShrink: 1, fontFamily: "Manrope", fontSize: 13, lineHeight: 18 },
});
