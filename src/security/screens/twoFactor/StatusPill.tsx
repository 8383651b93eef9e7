import { useColorMode } from "@/base/settings/useColorMode";
import { StatusBadge } from "@/ui/text/StatusBadge";

export type PillTone = "neutral" | "success" | "accent";

/** The status of a second factor. Screen readers announce each change. */
export function StatusPill({ tone, text }: { tone: PillTone; text: string }) {
  const { colorScheme } = useColorMode();
  const colors = {
    neutral: { backgroundColor: colorScheme.darkerGray, color: colorScheme.text },
    success: { backgroundColor: colorScheme.successBg, color: colorScheme.bonusText },
    accent: { backgroundColor: colorScheme.primaryMuted, color: colorScheme.lightBlue },
  }[tone];
  return (
    <StatusBadge accessibilityLiveRegion="polite" {...colors}>
      {text}
    </StatusBadge>
  );
}
