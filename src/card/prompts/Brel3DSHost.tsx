import { useInAppBrowserPresented } from "@/base/browser/useInAppBrowserPresented";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { useBrelCardSession } from "../client/cardClient";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { useBrelCardNotifications } from "../notices/useBrelCardNotifications";
import { useBrelDeviceRegistration } from "../notices/useBrelDeviceRegistration";
import { Brel3DSPromptModal } from "./Brel3DSPromptModal";
import { useBrel3DSPrompts } from "./useBrel3DSPrompts";

/**
 * The card's background work, and its purchase prompts, which appear on top of any screen. They wait while the app is
 * locked or the in-app browser is open.
 */
export function Brel3DSHost() {
  const stored = useBrelCardStore((state) => state.session);
  const enabled = useBrelCardSession() !== undefined;
  // Starts over for another account, so that nothing is left of the previous one.
  return (
    <Brel3DSSession key={[stored?.email, stored?.baseUrl, enabled].join("|")} enabled={enabled} />
  );
}

function Brel3DSSession({ enabled }: { enabled: boolean }) {
  const session = useBrelCardSession();
  const prompts = useBrel3DSPrompts(enabled);
  useBrelDeviceRegistration();
  useBrelCardNotifications(prompts.pendingPrompts, enabled ? session : undefined);
  const isLocked = useAppLockStore((state) => state.isLocked);
  const isBrowserOpen = useInAppBrowserPresented();
  const { current } = prompts;
  if (!current || isLocked || isBrowserOpen) return null;
  return (
    <Brel3DSPromptModal
      prompt={current}
      pendingDecision={prompts.pendingDecision}
      expired={prompts.expired}
      error={prompts.error}
      onRespond={prompts.respond}
      onDismiss={prompts.dismiss}
    />
  );
}
