// The tokens on an account's home screen: those it holds, and those that the remote configuration announces.
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import type { SubUnits } from "@/base/amounts/kelv";
import { isDOLVIdentifier } from "@/base/config/dolv";
import type { ServerConfig } from "@/base/config/serverConfig";
import { tokenAmount } from "./tokenAmount";
import type { NvtItem } from "./tokenClient";

type Announced = NonNullable<ServerConfig["nvtConfig"]>[number];

const ZERO = "0" as SubUnits;

/**
 * Stands in for an announced token that isn't held. Its zero balance makes it disappear from
 * `others` when small balances are hidden.
 */
const placeholderOf = ({ identifier = "", name, symbol, privacyType }: Announced): NvtItem => ({
  identifier,
  name,
  symbol,
  privacyType,
  unitScale: "1",
  totalBalance: ZERO,
});

export const tokenBalanceText = (item: NvtItem, digits?: number): string =>
  formatBalanceDisplay(tokenAmount(item.totalBalance, item.unitScale), digits);

type Options = {
  held: readonly NvtItem[];
  config: ServerConfig | null;
  isEnabled: boolean;
  /** Leaves out tokens with a balance below 1, except the dollar token. */
  hideSmall: boolean;
};

/**
 * Returns the dollar token apart from the others, so that `hideSmall` can't remove it.
 */
export function listedTokens({ held, config, isEnabled, hideSmall }: Options) {
  const announced = isEnabled
    ? (config?.nvtConfig ?? []).filter(({ isVisible, identifier }) => isVisible && identifier)
    : [];
  const announcedDolv = announced.find(({ identifier }) => isDOLVIdentifier(identifier));
  // A held dollar token wins over an announced one, and is returned even if `isEnabled` is false.
  const dolv =
    held.find(({ identifier }) => isDOLVIdentifier(identifier)) ??
    (announcedDolv && placeholderOf(announcedDolv));

  const isHeld = (id: string | undefined) => held.some(({ identifier }) => identifier === id);
  // Skips announced tokens that are held, so a real balance isn't joined by an empty duplicate.
  const missing = announced.filter(({ identifier }) => !isHeld(identifier)).map(placeholderOf);
  // With tokens turned off, held ones are left out too. Otherwise they come before the announced
  // ones. The limit is inclusive: at a scale of 100, a balance of 100 stays and 99 goes.
  const others = (isEnabled ? [...held, ...missing] : [])
    .filter(({ identifier }) => !isDOLVIdentifier(identifier))
    .filter((item) => !hideSmall || tokenAmount(item.totalBalance, item.unitScale).gte(1));
  return { dolv, others };
}
