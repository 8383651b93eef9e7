/*
 * Marks both introduction steps as done in the settings once an account exists.
 */
import { useEffect } from "react";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useUserStore } from "@/user/accounts/useUserStore";

/** Skips the introduction for users who already have an account. */
export function usePassIntroduction(): void {
  const hasAccounts = useUserStore((state) => state.accounts.length > 0);
  const isPassed = useAppSettingsStore(
    (state) => state.isFinishStepIntroduction && state.isIntroductionLangSetup,
  );
  useEffect(() => {
    // Both flags are watched, so if only one is set, or one is reset later, both are written
    // again.
    if (!hasAccounts || isPassed) return;
    useAppSettingsStore.setState({ isFinishStepIntroduction: true, isIntroductionLangSetup: true });
  }, [hasAccounts, isPassed]);
}
