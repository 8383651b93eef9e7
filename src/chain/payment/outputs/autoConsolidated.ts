/*
 * Decides which tokens are merged automatically, from the remote configuration, the preview
 * settings and the account's network. The plain function holds the rules, and the hook feeds it
 * the current state and first checks that the account can merge at all.
 */
import { useMemo } from "react";
import { isDAZPseudonymCTAddress } from "@/base/addresses/addresses";
import { resolveDOLVIdentifier } from "@/base/config/dolv";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import type { ServerConfig } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useAppSettingsStore, type AppSettings } from "@/base/settings/useAppSettingsStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";

type Settings = Pick<AppSettings, "usePreviewData" | "previewToviAutoConsolidation">;

/**
 * One shared array, so an empty result keeps its identity between renders.
 */
const NONE: readonly string[] = [];

/**
 * The tokens that the app merges automatically, as listed in the remote configuration. With preview data, the user's
 * setting either turns merging off or adds the dollar token.
 */
export function resolveAutoConsolidatedIdentifiers(
  { usePreviewData, previewToviAutoConsolidation }: Settings,
  networkMode: NetworkMode,
  config: ServerConfig | null,
): readonly string[] {
  // The switch matters only with preview data. Without it, the configured list applies even if the
  // switch is off.
  if (usePreviewData && !previewToviAutoConsolidation) return NONE;
  // A missing configuration gives an empty list, and entries without an identifier are dropped.
  const configured = (config?.nvtConfig ?? []).flatMap(({ identifier, autoConsolidate }) =>
    identifier && autoConsolidate ? [identifier] : [],
  );
  if (!usePreviewData) return configured;
  const dolv = resolveDOLVIdentifier(networkMode === DEFAULT_NETWORK_MODE.MAIN_NET, config);
  // Avoids a duplicate: with "a" configured and "d" as the dollar token, the result is "a", "d",
  // and a list that already has "d" is returned as it is.
  return configured.includes(dolv) ? configured : [...configured, dolv];
}

/** The same for the current account. Empty if the account doesn't support confidential tokens. */
export function useAutoConsolidatedIdentifiers(): readonly string[] {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const usePreviewData = useAppSettingsStore((state) => state.usePreviewData);
  const isSwitchedOn = useAppSettingsStore((state) => state.previewToviAutoConsolidation);
  const canMerge =
    !!account?.detectorRootKey && isDAZPseudonymCTAddress(account.shortAddress ?? "");
  // The settings object is built inside the memo. Built outside, it would be new on each render
  // and defeat the memo as a dependency.
  return useMemo(() => {
    const settings = { usePreviewData, previewToviAutoConsolidation: isSwitchedOn };
    return canMerge ? resolveAutoConsolidatedIdentifiers(settings, networkMode, config) : NONE;
  }, [canMerge, usePreviewData, isSwitchedOn, networkMode, config]);
}
