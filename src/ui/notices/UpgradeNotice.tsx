import { useIsFocused } from "@react-navigation/native";
import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "../confirm/useConfirm";
import { useGoHome } from "../parts/useGoHome";

type Props = { title: string; message: string };

/** In place of a tab that legacy accounts can't use: says so at each visit, and leads to the wallet. */
export function UpgradeNotice(words: Props) {
  const { t } = useTranslation("common");
  const confirm = useConfirm();
  const goHome = useGoHome();
  const tell = useEffectEvent(async () => {
    await confirm({ ...words, confirmText: t("ok"), mustAnswer: true });
    goHome("wallet");
  });
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) void tell();
  }, [isFocused]);
  return null;
}
