// Which account pays a QR order, and which remote configuration applies. Neither may change once the order has been
// checked.
import type { ServerConfig } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { accountNetworkMode, isDAZAccount } from "@/user/accounts/account";
import { currentAccount } from "@/user/accounts/useUserStore";
import { orderError } from "../orderError";
import { pcQrContextSchema, type PcQrContext } from "./record";

export function capturePcQrContext(): PcQrContext {
  const account = currentAccount();
  const context =
    account &&
    isDAZAccount(account) &&
    pcQrContextSchema({
      networkMode: accountNetworkMode(account),
      accountAddress: account.shortAddress,
      usePreviewData: useAppSettingsStore.getState().usePreviewData,
    });
  if (!context) throw orderError("unavailable");
  return context;
}

export const isSameContext = (one: PcQrContext, other: PcQrContext): boolean =>
  one.networkMode === other.networkMode &&
  one.accountAddress === other.accountAddress &&
  one.usePreviewData === other.usePreviewData;

export function assertPcQrContext(context: PcQrContext): void {
  if (!isSameContext(capturePcQrContext(), context)) throw orderError("changed");
}

/** The context's remote configuration. Undefined unless its latest load succeeded. */
export function configurationOf(context: PcQrContext): ServerConfig | undefined {
  const { serverConfig, status, context: held } = useServerConfigStore.getState();
  const isOfContext =
    held?.networkMode === context.networkMode && held.usePreviewData === context.usePreviewData;
  return status === "ready" && isOfContext ? (serverConfig ?? undefined) : undefined;
}

/** Waits for a load that is in progress, but doesn't start one. */
export async function waitForPcQrConfiguration(context: PcQrContext): Promise<void> {
  assertPcQrContext(context);
  const { status, context: held, ensureServerConfig } = useServerConfigStore.getState();
  const isOfContext =
    held?.networkMode === context.networkMode && held.usePreviewData === context.usePreviewData;
  if (status === "loading" && isOfContext) await ensureServerConfig(context);
  assertPcQrContext(context);
  if (!configurationOf(context)) throw orderError("unavailable");
}
