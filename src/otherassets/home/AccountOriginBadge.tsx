import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { shortenAddress } from "@/base/addresses/addresses";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { CopyButton } from "@/ui/copy/CopyButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { FittedText } from "@/ui/text/FittedText";
import { useCurrentAccount } from "@/user/accounts/useUserStore";

type Props = {
  /** The main-chain account that the wallet belongs to. */
  accountName: string;
  /** 0 if the wallet was derived from that account's recovery phrase. */
  accountType: number;
};

/** Shows where a wallet's keys come from. Pressing it reveals the account's address. */
export function AccountOriginBadge({ accountName, accountType }: Props) {
  const { t } = useTranslation("vexa");
  const account = useCurrentAccount();
  const [isRevealed, setIsRevealed] = useState(false);
  const isOwner = account?.name === accountName && account.detectorRootKey !== undefined;
  const address = isOwner ? account.shortAddress : undefined;
  const shown = isRevealed ? address : undefined;
  const caption = t(
    accountType === 0 ? "profile.accountTypeMnemonic" : "profile.accountTypePrivateKey",
  );
  return (
    <View style={styles.row}>
      <View style={styles.pill}>
        <Pressable
          role="button"
          disabled={!address}
          onPress={() => setIsRevealed(!isRevealed)}
          style={styles.touch}
        >
          <FittedText style={styles.text}>{shown ? shortenAddress(shown) : caption}</FittedText>
          {address && !shown && <LineIcon name="swap" size={14} color={COLOR} />}
        </Pressable>
        {shown && <CopyButton value={shown} size={12} color={COLOR} />}
      </View>
    </View>
  );
}

// The same in both color modes, since the pill is always light. `AppColors.lightBlue` is hard to read on it.
const COLOR = AppColorsLight.lightBlue;
const HEIGHT = 24;

const styles = StyleSheet.create({
  row: { flexDirection: "row", justifyContent: "flex-end", marginTop: 12 },
  // The same in both color modes, since the card behind it is always dark.
  pill: {
    flexDirection: "row",
    alignItems: "center",
    flexShrink: 1,
    height: HEIGHT,
    paddingHorizontal: 10,
    borderRadius: 20,
    backgroundColor: AppColors.lightestGray,
  },
  // The touch target is larger than the pill.
  touch: {
    flexDirection: "row",
    alignItems: "center",
    flexShrink: 1,
    gap: 4,
    minHeight: TOUCH_SIZE,
    marginVertical: (HEIGHT - TOUCH_SIZE) / 2,
  },
  text: {
    color: COLOR,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 11,
    lineHeight: 16,
    textAlign: "right",
  },
});
