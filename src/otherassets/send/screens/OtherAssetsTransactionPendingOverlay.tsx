import { useNavigation, usePreventRemove } from "@react-navigation/native";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { SendStageProgress } from "@/ui/loading/SendStageProgress";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import {
  type OtherAssetsPendingSend,
  useOtherAssetsSendFlowStore,
} from "../../store/useOtherAssetsSendFlowStore";

const STAGES = 3;

/** Covers the app while a transfer is running. The code that runs the transfer closes it. */
export function OtherAssetsTransactionPendingOverlay() {
  const navigation = useNavigation();
  const pending = useOtherAssetsSendFlowStore((state) => state.pendingTransaction);
  usePreventRemove(true, ({ data: { action } }) => {
    if (action.type !== "GO_BACK") navigation.dispatch(action);
  });
  return pending ? <Progress pending={pending} /> : null;
}

function Progress({ pending }: { pending: OtherAssetsPendingSend }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  const { assetSymbol, network, step = 0, completed } = pending;

  const first = pending.approving ? "approving" : "preparing";
  const stages = [
    { key: "prepare", label: t(`sendProgress.${first}`), title: t(`sendProgress.${first}Title`) },
    { key: "sign", label: t("sendProgress.signing"), title: t("sendProgress.signingTitle") },
    {
      key: "submit",
      label: t("sendProgress.submitting"),
      title: t("sendProgress.submittingTitle"),
    },
  ];
  const message = () => {
    if (completed) return undefined;
    if (pending.verifyingOnChain) return t("sendProgress.confirmingTitle");
    return pending.preparingGasSubsidy
      ? t("otherAssets:swap.gasless.preparingGasSubsidy")
      : undefined;
  };
  return (
    <View
      style={[
        styles.page,
        {
          backgroundColor: colorScheme.background,
          paddingTop: insets.top,
          paddingBottom: insets.bottom,
        },
      ]}
    >
      <SendStageProgress
        stages={stages}
        currentStep={completed ? STAGES : step}
        subtitle={t("sendProgress.keepAppOpen")}
        statusMessage={message()}
        tokenIcon={<TokenIcon symbol={assetSymbol} chain={network} size={71} showChainBadge />}
        onAllStagesShown={
          completed ? useOtherAssetsSendFlowStore.getState().consumeCompletion : undefined
        }
      />
      <View style={styles.bar} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  bar: { height: 48 },
});
