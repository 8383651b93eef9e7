import { StyleSheet, View } from "react-native";
import { AppColors } from "@/base/theme/palette";
import { toast } from "@/base/toast/toast";
import { Button } from "@/ui/buttons/Button";
import { HorizontalStack } from "@/ui/layout/stacks";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { RefreshStatusIndicator } from "@/ui/refresh/RefreshStatusIndicator";
import { StatusBadge } from "@/ui/text/StatusBadge";
import { Section, Sections } from "../Section";

const SHORT = "You need 0.02 KELV more to pay the network fee.";
const LONG =
  "12.5 KELV of your balance is waiting to be confirmed. You can send it in about two minutes. Until then, you can send up to 480.25 KELV.";

export const Notices = () => (
  <Sections>
    <Section title="BalanceNotice">
      <BalanceNotice tone="warning" message={SHORT} />
      <BalanceNotice tone="warning" message={LONG} onDismiss={() => undefined} />
      <BalanceNotice tone="error" message={SHORT} onDismiss={() => undefined} />
      <BalanceNotice tone="error" message={LONG} />
    </Section>
    <Section title="StatusBadge">
      <HorizontalStack spacing={8}>
        <StatusBadge color={AppColors.successText} backgroundColor={AppColors.bgGreenTransparent}>
          Completed
        </StatusBadge>
        <StatusBadge isSmall color={AppColors.white} backgroundColor={AppColors.redPrimary}>
          Expired
        </StatusBadge>
      </HorizontalStack>
    </Section>
    <Section title="Toasts">
      <HorizontalStack spacing={8}>
        {(["success", "error", "warning", "copy"] as const).map((type) => (
          <Button
            key={type}
            color="dark"
            style={styles.part}
            onPress={() => toast.show({ type, text1: `This is the toast for "${type}"` })}
          >
            {type}
          </Button>
        ))}
      </HorizontalStack>
    </Section>
    <Section title="RefreshStatusIndicator, LoadingIndicator">
      <HorizontalStack spacing={8}>
        {(["refreshing", "success", "error"] as const).map((status) => (
          <View key={status} style={styles.list}>
            <RefreshStatusIndicator status={status} />
          </View>
        ))}
        <View style={[styles.list, styles.centered]}>
          <LoadingIndicator />
        </View>
      </HorizontalStack>
    </Section>
  </Sections>
);

const styles = StyleSheet.create({
  part: { flex: 1 },
  list: { flex: 1, height: 48 },
  centered: { justifyContent: "center" },
});
