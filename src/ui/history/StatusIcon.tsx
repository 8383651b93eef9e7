import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { LineIcon } from "../icons/LineIcon";
import {
  isPendingTransactionStatus,
  TRANSACTION_COLOR,
  TRANSACTION_ICON,
  type TransactionStatus,
} from "./transactionStatus";

const backgroundOf = (status: TransactionStatus): string => {
  if (isPendingTransactionStatus(status)) return AppColors.bgYellowTransparent;
  return status === "SENT" ? AppColors.bgRedTransparent : AppColors.bgGreenTransparent;
};

/** The icon of a transaction's status, on a matching background. */
export function StatusIcon({ status }: { status: TransactionStatus }) {
  const { colorMode } = useColorMode();
  return (
    <View style={[styles.box, { backgroundColor: backgroundOf(status) }]}>
      <LineIcon
        name={TRANSACTION_ICON[status]}
        size={20}
        color={TRANSACTION_COLOR[colorMode][status]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: 40, height: 40, alignItems: "center", justifyContent: "center", borderRadius: 12 },
});
