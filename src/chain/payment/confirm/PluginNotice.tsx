/*
 * Draws a plugin's own notice and, below it, at most one problem with a button to check it again.
 * Pressing that button only hands the `recheck` function to the caller, which decides how to run
 * it.
 */
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import type { PaymentPlugin, SummaryProblem } from "./plugin";

type Props = {
  plugin: PaymentPlugin;
  /** Why the last attempt failed. */
  summaryProblem: SummaryProblem | undefined;
  onRecheck: (recheck: () => unknown) => unknown;
};

/** Explains why a payment can't continue, above the buttons of its summary. */
export function PluginNotice({ plugin, summaryProblem, onRecheck }: Props) {
  const { t } = useTranslation("common");
  // A current problem replaces the last failure as a whole, so the text and `recheck` never come
  // from different problems.
  const { text, tone = "error", recheck } = plugin.problem ?? summaryProblem ?? {};
  return (
    <>
      {plugin.notice}
      {!!text && !plugin.isChecking && (
        <View style={styles.problem}>
          <BalanceNotice tone={tone} message={text} />
          {recheck && (
            <Button color="ghost" onPress={() => onRecheck(recheck)}>
              {t("retry")}
            </Button>
          )}
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({ problem: { gap: 4 } });
