import Svg, { Circle, Path, Rect } from "react-native-svg";
import { useConnectError } from "@/base/query/useApiState";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { IconButton } from "@/ui/buttons/IconButton";
import { HistoryNotice } from "@/ui/history/HistoryNotice";
import { NoConnection } from "@/ui/history/NoConnection";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useGoHome } from "@/ui/navigation/useGoHome";

const RetryIcon = ({ color }: { color: string }) => (
  <LineIcon name="refresh" size={20} color={color} />
);

/** Shown instead of a page that can't be loaded. */
export function WebviewFallbackScreen({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation("common");
  const isOffline = useConnectError() !== undefined;
  const goHome = useGoHome();
  return isOffline ? (
    <HistoryNotice
      picture={<NoConnection />}
      title={t("networkConnectionError")}
      hint={t("pleaseCheckYourInternetConnection")}
    >
      <IconButton IconLeft={RetryIcon} onPress={onRetry} style={{ paddingHorizontal: 24 }}>
        {t("retry")}
      </IconButton>
    </HistoryNotice>
  ) : (
    <HistoryNotice
      picture={<NoPage />}
      title={t("pageNotFound")}
      hint={t("oopsThisLinkSeemsBroken")}
    >
      <Button onPress={() => goHome("wallet")} style={{ paddingHorizontal: 24 }}>
        {t("backToHome")}
      </Button>
    </HistoryNotice>
  );
}

/** A browser window with a sad face. */
function NoPage() {
  const { colorScheme } = useColorMode();
  const line = { strokeWidth: 4, strokeLinecap: "round", strokeLinejoin: "round" } as const;
  return (
    <Svg width={112} height={96} viewBox="0 0 112 96" fill="none" aria-hidden>
      <Rect
        x={10}
        y={8}
        width={92}
        height={80}
        rx={10}
        fill={colorScheme.darkerGray}
        stroke={colorScheme.grayPrimary}
        {...line}
      />
      <Path d="M10 28h92" stroke={colorScheme.grayPrimary} {...line} />
      <Circle cx={22} cy={18} r={3} fill={AppColors.redPrimary} />
      <Path d="M42 44v6M70 44v6M42 72q14 -12 28 0" stroke={AppColors.primary} {...line} />
    </Svg>
  );
}
