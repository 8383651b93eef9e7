import { useNavigation } from "@react-navigation/native";
import { parseChatScript } from "@/base/config/chatScript";
import { ENV_CONFIG } from "@/base/config/env";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { getExplorerURLByNerworkMode } from "@/base/network/endpoints";
import { useUtxoSplittingAvailable } from "@/chain/utxo/split/useUtxoSplittingAvailable";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { appOrigin } from "@/platform/appOrigin";
import { externalLinks } from "@/platform/externalLinks";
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

type TileInfo = { label: TextKey; icon: LineIconName };

const TILES = {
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
} satisfies Record<string, TileInfo>;

type TileKey = keyof typeof TILES;
export type SettingsTile = TileInfo & { key: TileKey; onPress: () => void; disabled: boolean };
export type SettingsGroup = { key: string; title: TextKey; tiles: SettingsTile[] };

/** Returns no tile if there's nothing to open. Many tiles need a URL that's configured elsewhere. */
const tile = (key: TileKey, onPress: (() => void) | undefined, disabled = false): SettingsTile[] =>
  onPress ? [{ key, ...TILES[key], onPress, disabled }] : [];

/** The app's page in the store. Only phones show a link to it. */
const STORE_LINK = appOrigin === undefined ? ENV_CONFIG.ANDROID_STORE_LINK : "";

/** If the system can't open the URL, nothing happens. */
const openExternally = (url: string) =>
  url ? () => void externalLinks.open(url).catch(() => undefined) : undefined;

const isWebUrl = (url: string) => /^https?:/i.test(url) && URL.canParse(url);

/** Browsers can't embed most external pages, and can't tell why one stays empty. So these open in their own window. */
const canOpenInApp = (url: string) =>
  appOrigin === undefined || new URL(url).hostname === "localhost";

/** The tiles of a wallet's settings, in groups. */
export function useSettingsGroups(
  source: SettingsSource,
  { onBackup, onBridge }: { onBackup: () => void; onBridge: () => void },
): SettingsGroup[] {
  const account = useCurrentAccount();
  const vexaAccount = useVexaAccount(account?.name);
  const otherAssetsAccount = useOtherAssetsAccount(account?.name);
  const sourceAccount = { norvane: account, vexa: vexaAccount, other: otherAssetsAccount }[source];
  const isOther = source === "other";
  const none = !account;
  const isLegacy = useIsLegacy();

  const navigation = useNavigation();
  const details = source === "vexa" ? "vexaAccountDetails" : "accountDetails";
  const openSplitting = () => navigation.navigate("utxoSplitting");
  const canSplit = useUtxoSplittingAvailable() && !!account?.detectorRootKey;
  // If the screen is already open, go back to it, since a request may be waiting there.
  const openDapps = () => navigation.navigate("walletConnect", undefined, { pop: true });
  const addressBook = tile("addressBook", () => navigation.navigate("addressBookManager"), none);
  const dapp = tile("dapp", openDapps, none);
  const bridge = source === "norvane" && account && !isLegacy ? tile("bridge", onBridge) : [];
  const hasChat = useServerConfigStore(
    ({ serverConfig }) => parseChatScript(serverConfig?.supportChatScriptUrl) !== undefined,
  );
  const discover = useDiscoverTiles();

  const groups: SettingsGroup[] = [
    {
      key: "account",
      title: "settings:grid.groupAccount",
      tiles: [
        ...(isOther ? [] : tile("accountDetails", () => navigation.navigate(details), none)),
        ...tile("backup", onBackup, none || !sourceAccount),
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
        ...tile("rate", openExternally(STORE_LINK)),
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
  const webTile = (key: TileKey, link: string) => {
    const openPage = () => navigation.navigate("discoverWeb", { link, title: t(TILES[key].label) });
    if (!isWebUrl(link)) return [];
    return tile(key, canOpenInApp(link) ? openPage : openExternally(link));
  };
  return [
    ...webTile("explorer", getExplorerURLByNerworkMode(networkMode, networks)),
    ...webTile("foundation", ENV_CONFIG.FOUNDATION_URL),
    ...webTile("telegram", ENV_CONFIG.TELEGRAM_URL),
    ...tile("x", openExternally(ENV_CONFIG.X_URL)),
    ...webTile("discord", ENV_CONFIG.DISCORD_URL),
    ...webTile("linktree", ENV_CONFIG.LINKTREE_URL),
  ];
}
