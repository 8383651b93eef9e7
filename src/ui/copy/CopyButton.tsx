import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "../buttons/IconTouch";
import { CopyComponent } from "./CopyComponent";
import { useCopied } from "./useCopied";

type Props = {
  value: string;
  /** Keeps the text out of the system's previews. */
  isSecret?: boolean;
  size?: number;
  color?: string;
};

export function CopyButton({ value, isSecret, size = 18, color }: Props) {
  const { t } = useTranslation("common");
  const { isCopied, copy } = useCopied(value, isSecret);
  return (
    <IconTouch
      aria-label={t(isCopied ? "copied" : "copy")}
      accessibilityLiveRegion="polite"
      footprint={size + 12}
      onPress={copy}
    >
      <CopyComponent size={size} color={color} isCopied={isCopied} />
    </IconTouch>
  );
}
