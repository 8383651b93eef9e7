/*
 * Draws a token's card in one of three states, chosen by `isLoading` and `nvtItem`. While loading,
 * the amount is replaced by a loading text and the name is left out. After that, the card shows
 * the balance, or a dash if there is no token. The privacy chip needs the token itself, whatever
 * the loading state.
 */
import type { TextKey } from "@/i18n/keys";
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
import { NvtLogo } from "@/ui/tokens/NvtLogo";
import { tokenBalanceText } from "../listedTokens";
import type { NvtItem } from "../tokenClient";

/**
 * Types that aren't listed here give undefined, which the card replaces with its fallback text.
 */
const PRIVACY_TEXT: Partial<Record<string, TextKey>> = {
  public: "wallet:nvt.privacyTypePublic",
  hidden: "wallet:nvt.privacyTypeHidden",
};

type Props = {
  identifier: string;
  symbol: string;
  nvtItem: NvtItem | undefined;
  /** If it's false and there is no `nvtItem`, the token isn't available. */
  isLoading: boolean;
};

/** A token's balance, name, and identifier. */
export function NVTBalanceCard({ identifier, symbol, nvtItem, isLoading }: Props) {
  const { t } = useTranslation();
  // Masks only a real balance. The loading text and the dash stay readable.
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  // A missing or unlisted type gets the "unlimited" text.
  const privacyKey = PRIVACY_TEXT[nvtItem?.privacyType ?? ""] ?? "wallet:nvt.privacyTypeUnlimited";
  return (
    <CoinCard
      label={nvtItem?.symbol || symbol}
      logo={<NvtLogo identifier={identifier} size={44} />}
      colors={KELV_GRADIENT}
    >
      {!isLoading && (
        <Text numberOfLines={1} style={[coinCardStyle.text, coinCardStyle.besideLogo]}>
          {nvtItem?.name || "Unknown Token"}
        </Text>
      )}
      <CoinCardAmount isAmount={!isLoading}>
        {isLoading
          ? t("common:loading")
          : nvtItem
            ? maskValue(tokenBalanceText(nvtItem), isHidden)
            : "—"}
      </CoinCardAmount>
      <CoinCardAddress label={t("wallet:nvt.identifier")} address={identifier} />
      {nvtItem && <Text style={coinCardStyle.chip}>{t(privacyKey)}</Text>}
    </CoinCard>
  );
}
