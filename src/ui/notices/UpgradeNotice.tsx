import { useIsFocused } from "@react-navigation/native";
import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "../confirm/useConfirm";
import { useGoHome } from "../navigation/useGoHome";

type Props = { title: string; message: string };

/**
 * Shown instead of a tab that legacy accounts can't use: a dialog says so on every visit, and closing it opens the
 * wallet.
 */
export function UpgradeNotice(texts: Props) {
  const { t } = useTranslation("common");
  const confirm = useConfirm();
  const goHome = useGoHome();
  const showNotice = useEffectEvent(async () => {
    await confirm({ ...texts, confirmText: t("ok"), mustAnswer: true });
    goHome("wallet");
  });
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) void showNotice();
  }, [isFocused]);
  return null;
}
