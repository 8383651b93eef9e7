import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { useLocalConfirm } from "@/ui/confirm/useLocalConfirm";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import {
  brelRemitDeleteBeneficiary,
  type BrelRemitBeneficiaryRecord,
} from "../../client/remitCalls";
import { useRefreshByUser } from "@/ui/refresh/useRefreshByUser";
import { Section } from "../../components/Section";
import {
  refreshRemit,
  remitQueries,
  useRemitQuery,
  useRemitQueryScope,
} from "../access/remitQueries";
import { remitTime } from "../access/remitTime";
import { BrelRemitBanner } from "../components/BrelRemitBanner";
import { BrelRemitScreenShell, ForSignedIn } from "../components/BrelRemitScreenShell";
import { RemitQueryBoundary } from "../components/RemitQueryBoundary";
import { beneficiaryLabel } from "../send/corridorLabels";

export function BrelRemitPayees() {
  const { t } = useTranslation("remit");
  const navigation = useNavigation();
  const { credentialed } = useRemitQueryScope();
  const payees = useRemitQuery(remitQueries.payees);
  const { isRefetchingByUser, refetchByUser } = useRefreshByUser(payees.refetch);
  const { confirm, confirmModal } = useLocalConfirm();
  const [isRemoving, setIsRemoving] = useState(false);
  /** The payee that couldn't be removed. */
  const [failedId, setFailedId] = useState<string>();
  const labelOf = (payee: BrelRemitBeneficiaryRecord) =>
    beneficiaryLabel(payee, t("payees.unnamed"));

  const remove = async (payee: BrelRemitBeneficiaryRecord) => {
    const isConfirmed = await confirm({
      title: t("payees.removeTitle"),
      message: t("payees.removeBody", { label: labelOf(payee) }),
      cancelText: t("common:cancel"),
      confirmText: t("payees.remove"),
      destructive: true,
    });
    if (!isConfirmed) return;
    setFailedId(undefined);
    setIsRemoving(true);
    const hasFailed = await brelRemitDeleteBeneficiary(payee.id).then(
      () => false,
      () => true,
    );
    void refreshRemit("sendForm");
    // If only the response was lost, the refreshed list no longer has the payee, and no error is shown.
    await refreshRemit("payees");
    if (hasFailed) setFailedId(payee.id);
    setIsRemoving(false);
  };
  return (
    <BrelRemitScreenShell
      refreshing={isRefetchingByUser}
      onRefresh={credentialed ? () => void refetchByUser() : undefined}
    >
      <ForSignedIn>
        <Section title={t("payees.title")}>
          <Text variant="body">{t("payees.body")}</Text>
          <RemitQueryBoundary
            needs={[payees]}
            isEmpty={payees.data?.items.length === 0}
            empty={<Text variant="body">{t("payees.empty")}</Text>}
          >
            {payees.data?.items.map((payee) => (
              <PayeeRow
                key={payee.id}
                label={labelOf(payee)}
                lastUsed={payee.last_used_at}
                isRemoving={isRemoving}
                onPress={() => navigation.navigate("brelRemitPayee", { beneficiaryId: payee.id })}
                onRemove={() => void remove(payee)}
              />
            ))}
          </RemitQueryBoundary>
          {payees.data?.items.some(({ id }) => id === failedId) && (
            <BrelRemitBanner>{t("payees.errRemove")}</BrelRemitBanner>
          )}
          <Button onPress={() => navigation.navigate("brelRemitPayee")}>{t("payees.add")}</Button>
        </Section>
        {confirmModal}
      </ForSignedIn>
    </BrelRemitScreenShell>
  );
}

type RowProps = {
  label: string;
  lastUsed: string | undefined;
  isRemoving: boolean;
  onPress: () => void;
  onRemove: () => void;
};

function PayeeRow({ label, lastUsed, isRemoving, onPress, onRemove }: RowProps) {
  const { t } = useTranslation("remit");
  const { colorScheme } = useColorMode();
  return (
    <View style={[styles.row, { borderColor: colorScheme.borderSubtle }]}>
      <Pressable
        role="button"
        onPress={onPress}
        style={({ pressed }) => [styles.payee, pressed && styles.pressed]}
      >
        <Text numberOfLines={2} style={[styles.label, { color: colorScheme.lightestGray }]}>
          {label}
        </Text>
        {lastUsed && (
          <Text variant="caption">{t("payees.lastUsed", { date: remitTime(lastUsed) })}</Text>
        )}
      </Pressable>
      <IconTouch
        aria-label={`${t("payees.remove")} ${label}`}
        disabled={isRemoving}
        onPress={onRemove}
      >
        <LineIcon name="trash" size={20} color={colorScheme.grayPrimary} />
      </IconTouch>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", borderBottomWidth: 1 },
  payee: {
    flex: 1,
    minWidth: 0,
    minHeight: TOUCH_SIZE,
    justifyContent: "center",
    gap: 2,
    paddingVertical: 8,
  },
  label: {
    fontFamily: "Manrope_600",
    fontSize: 15,
    lineHeight: 20,
    overflowWrap: "anywhere",
  } as object,
  pressed: { opacity: 0.6 },
});
