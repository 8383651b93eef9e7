import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { LineIcon } from "../icons/LineIcon";

type Props = { size?: number; color?: string; isCopied?: boolean };

/** The copy icon, or a check mark after copying. The component around it handles presses. */
export function CopyComponent({ size = 18, color, isCopied = false }: Props) {
  const { colorMode } = useColorMode();
  if (isCopied) return <LineIcon name="check" size={size} color={AppColors.successText} />;
  const onPage = colorMode === "light" ? AppColors.background : AppColors.white;
  return <LineIcon name="copy" size={size} color={color ?? onPage} />;
}
