import type { ReactNode } from "react";
import { CoinCard, CoinCardAddress, CoinCardAmount, VEXA_GRADIENT } from "@/ui/home/CoinCard";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { TokenIcon } from "@/ui/tokens/TokenIcon";

type Props = {
  label: string;
  /** Selects the logo. */
  symbol: string;
  balance: string;
  unit?: string;
  /** Shown instead of the balance while that's loading. */
  loadingText?: string;
  /** The account's address, or the token's contract address. If undefined, no address is shown. */
  address: string | undefined;
  addressLabel: string;
  children?: ReactNode;
};

/** The card at the top of the layer-2 wallet's home screen and of each token's screen. */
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
