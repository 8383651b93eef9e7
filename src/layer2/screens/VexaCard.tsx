import type { ReactNode } from "react";
import { CoinCard, CoinCardAddress, CoinCardAmount, VEXA_GRADIENT } from "@/ui/home/CoinCard";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { TokenIcon } from "@/ui/tokens/TokenIcon";

type Props = {
  label: string;
  /** Chooses the picture. */
  symbol: string;
  balance: string;
  unit?: string;
  /** In place of the balance while that is on its way. */
  loadingText?: string;
  /** Of the account or the token; nothing shows without it. */
  address: string | undefined;
  addressLabel: string;
  children?: ReactNode;
};

/** The card over the wallet on the layer-2 chain, and over each of its tokens. */
export function VexaCard({
  label,
  symbol,
  balance,
  unit,
  loadingText,
  address,
  addressLabel,
  children,
}: Props) {
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  return (
    <CoinCard label={label} logo={<TokenIcon symbol={symbol} size={42} />} colors={VEXA_GRADIENT}>
      <CoinCardAmount isAmount={!loadingText} unit={loadingText ? undefined : unit}>
        {loadingText ?? maskValue(balance, isHidden)}
      </CoinCardAmount>
      {!!address && <CoinCardAddress label={addressLabel} address={address} />}
      {children}
    </CoinCard>
  );
}
