import { useNavigation } from "@react-navigation/native";
import { readChatScript } from "@/base/config/chatScript";
import { ENV_CONFIG } from "@/base/config/env";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { getExplorerURLByNerworkMode } from "@/base/network/endpoints";
import { useUtxoSplittingAvailable } from "@/chain/utxo/split/useUtxoSplittingAvailable";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { appOrigin } from "@/platform/appOrigin";
import { outsideLinks } from "@/platform/outsideLinks";
import type { LineIconName } from "@/ui/icons/LineIcon";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import {
  useCurrentAccount,
  useCurrentAccountNetworkMode,
  useUserStore,
} from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import type { SettingsSource } from "../settingsSource";

type Look = { label: TextKey; icon: LineIconName };

const LOOKS = {
  accountDetails: { label: "settings:grid.accountDetails", icon: "account" },
  backup: { label: "settings:grid.backup", icon: "key" },
  utxoSplitting: { label: "settings:grid.utxoSplitting", icon: "split" },
  addressBook: { label: "settings:grid.addressBook", icon: "addressBook" },
  dapp: { label: "settings:grid.dapp", icon: "plug" },
  bridge: { label: "settings:grid.bridge", icon: "bridge" },
  preferences: { label: "settings:grid.preferences", icon: "tune" },
  security: { label: "settings:grid.security", icon: "shield" },
  about: { label: "settings:grid.about", icon: "info" },
  logs: { label: "settings:grid.logs", icon: "document" },
  contact: { label: "settings:grid.contact", icon: "support" },
  rate: { label: "settings:grid.rate", icon: "star" },
  explorer: { label: "settings:grid.explorer", icon: "cube" },
  foundation: { label: "settings:grid.foundation", icon: "norvane" },
  telegram: { label: "settings:grid.telegram", icon: "paperPlane" },
  x: { label: "settings:grid.x", icon: "crossedLines" },
  discord: { label: "settings:grid.discord", icon: "gamepad" },
  linktree: { label: "settings:grid.linktree", icon: "tree" },
} satisfies Record<string, Look>;

type TileKey = keyof typeof LOOKS;
export type SettingsTile = Look & { key: TileKey; onPress: () => void; disabled: boolean };
export type SettingsGroup = { key: string; title: TextKey; tiles: SettingsTile[] };

/** Nothing where there is nothing to open: many tiles need an address that is set elsewhere. */
const tile = (key: TileKey, onPress: (() => void) | undefined, disabled = false): SettingsTile[] =>
  onPress ? [{ key, ...LOOKS[key], onPress, disabled }] : [];

/** The app's page in the store, which only the phone has. */
const STORE_LINK = appOrigin === undefined ? ENV_CONFIG.ANDROID_STORE_LINK : "";

/** When the system can't open the address, nothing happens. */
const outside = (address: string) =>
  address ? () => void outsideLinks.open(address).catch(() => undefined) : undefined;

const isWebAddress = (address: string) => /^https?:/i.test(address) && URL.canParse(address);

/** A browser can't frame most pages of others, nor tell why one stays empty: they get a window of their own. */
const opensInside = (address: string) =>
  appOrigin === undefined || new URL(address).hostname === "localhost";

/** What the settings of a wallet lead to. */
export function useSettingsGroups(
  source: SettingsSource,
  { onBackup, onBridge }: { onBackup: () => void; onBridge: () => void },
): SettingsGroup[] {
  const account = useCurrentAccount();
  const vexaAccount = useVexaAccount(account?.name);
  const otherAssetsAccount = useOtherAssetsAccount(account?.name);
  const hasKeys = { norvane: account, vexa: vexaAccount, other: otherAssetsAccount }[source];
  const isOther = source === "other";
  const none = !account;
  const isLegacy = useIsLegacy();

  const navigation = useNavigation();
  const details = source === "vexa" ? "vexaAccountDetails" : "accountDetails";
  const openSplitting = () => navigation.navigate("utxoSplitting");
  const canSplit = useUtxoSplittingAvailable() && !!account?.detectorRootKey;
  // Back to the screen where it lies below: a request may wait on it.
  const openDapps = () => navigation.navigate("walletConnect", undefined, { pop: true });
  const addressBook = tile("addressBook", () => navigation.navigate("addressBookManager"), none);
  const dapp = tile("dapp", openDapps, none);
  const bridge = source === "norvane" && account && !isLegacy ? tile("bridge", onBridge) : [];
  const hasChat = useServerConfigStore(
    ({ serverConfig }) => readChatScript(serverConfig?.supportChatScriptUrl) !== undefined,
  );
  const discover = useDiscoverTiles();

  const groups: SettingsGroup[] = [
    {
      key: "account",
      title: "settings:grid.groupAccount",
      tiles: [
        ...(isOther ? [] : tile("accountDetails", () => navigation.navigate(details), none)),
        ...tile("backup", onBackup, none || !hasKeys),
        ...(source === "norvane" && canSplit ? tile("utxoSplitting", openSplitting) : []),
        ...(isOther ? addressBook : []),
      ],
    },
    {
      key: "wallet",
      title: "settings:grid.groupWallet",
      tiles: isOther ? [] : [...addressBook, ...dapp, ...bridge],
    },
    {
      key: "app",
      title: "settings:grid.groupApp",
      tiles: [
        ...tile("preferences", () => navigation.navigate("preferences", { source })),
        ...tile("security", () => navigation.navigate("security")),
        ...tile("about", () => navigation.navigate("about")),
        ...tile("logs", () => navigation.navigate("appLogs")),
        ...tile("contact", hasChat ? () => navigation.navigate("supportChat") : undefined),
        ...tile("rate", outside(STORE_LINK)),
      ],
    },
    { key: "discover", title: "settings:grid.groupDiscover", tiles: discover },
  ];
  return groups.filter(({ tiles }) => tiles.length > 0);
}

function useDiscoverTiles(): SettingsTile[] {
  const { t } = useTranslation();
  const networkMode = useCurrentAccountNetworkMode();
  const networks = useUserStore((state) => state.customizedNetworks);
  const navigation = useNavigation();
  const inside = (key: TileKey, link: string) => {
    const openPage = () => navigation.navigate("discoverWeb", { link, title: t(LOOKS[key].label) });
    if (!isWebAddress(link)) return [];
    return tile(key, opensInside(link) ? openPage : outside(link));
  };
  return [
    ...inside("explorer", getExplorerURLByNerworkMode(networkMode, networks)),
    ...inside("foundation", ENV_CONFIG.FOUNDATION_URL),
    ...inside("telegram", ENV_CONFIG.TELEGRAM_URL),
    ...tile("x", outside(ENV_CONFIG.X_URL)),
    ...inside("discord", ENV_CONFIG.DISCORD_URL),
    ...inside("linktree", ENV_CONFIG.LINKTREE_URL),
  ];
}
