/*
 * Lets the user describe a network and adds it once its services have responded. The screen draws
 * the fields and the dialog, while useNetworkForm owns the values, their problems and the current
 * run. Typed text is cleaned and stored by `change`. `submit` checks all fields first and only
 * then calls addNetwork, whose result appears under a field, in the dialog or in both.
 */
import { useNavigation } from "@react-navigation/native";
import { useEffect, useRef, useState } from "react";
import { ScrollView, StyleSheet, View, type TextInput } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { TextField } from "@/ui/fields/TextField";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { LoadingModal } from "@/ui/loading/LoadingModal";
import { PAGE_COLUMN, RADIUS, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";
import { addNetwork } from "../networks/addNetwork";
import {
  cleanNetworkField,
  EMPTY_NETWORK,
  NETWORK_FIELDS,
  problemOf,
  problemsOf,
  type NetworkField,
  type NetworkProblems,
} from "../networks/newNetwork";

/**
 * The Record type makes the compiler demand an entry for each field of a network.
 */
const CAPTIONS: Record<NetworkField, { caption: TextKey; placeholder: TextKey }> = {
  name: { caption: "settings:networkName", placeholder: "settings:enterNameOfNetwork" },
  appID: { caption: "settings:appID", placeholder: "settings:enterIDOfApp" },
  rpcUrl: { caption: "settings:rpcEndpoint", placeholder: "settings:enterRPCEndpointOfNetwork" },
  nnsUrl: { caption: "settings:nnsEndpoint", placeholder: "settings:enterNNSEndpointOfNetwork" },
  explorerUrl: {
    caption: "settings:explorerEndpoint",
    placeholder: "settings:enterExplorerEndpointOfNetwork",
  },
};

export function AddANewNetwork() {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const red = useErrorColor();
  const { bottom } = useSafeAreaInsets();
  const navigation = useNavigation();
  const { formScroll, keyboardHeight, ensureFocusedInputVisible } = useFormScroll();
  // Filled by the ref callbacks of the fields, so that focusAfter can reach the next input.
  const inputs = useRef<Partial<Record<NetworkField, TextInput | null>>>({});
  const form = useNetworkForm();

  const focusAfter = (field: NetworkField) => {
    // The last field has index 4, and there is no index 5, so `next` is undefined and the form is
    // submitted instead.
    const next = NETWORK_FIELDS[NETWORK_FIELDS.indexOf(field) + 1];
    if (next) inputs.current[next]?.focus();
    else void form.submit();
  };
  const leaveDialog = () => {
    form.closeDialog();
    // `form` belongs to the current render, so its dialog still has the value from before
    // closeDialog. The screen is left only after a success; after an error the user returns to the
    // filled form.
    if (form.dialog === TaskExecutionState.SUCCESS) navigation.goBack();
  };

  return (
    <ScrollView
      {...formScroll}
      contentContainerStyle={[styles.page, { paddingBottom: 24 + bottom + keyboardHeight }]}
    >
      <View style={[styles.warning, { backgroundColor: colorScheme.bgYellowTransparent }]}>
        <LineIcon name="alert" size={22} color={colorScheme.warningText} />
        <Text variant="body" style={[styles.warningText, { color: colorScheme.lightestGray }]}>
          {t("settings:aMaliciousServiceProviderCanLie")}
        </Text>
      </View>
      {NETWORK_FIELDS.map((field) => {
        const problem = form.problems[field];
        const { caption, placeholder } = CAPTIONS[field];
        return (
          <View key={field} style={styles.field}>
            <Text variant="body" style={{ color: colorScheme.lightestGray }}>
              {t(caption)}
            </Text>
            <TextField
              ref={(input) => {
                inputs.current[field] = input;
              }}
              aria-label={t(caption)}
              aria-invalid={problem !== undefined}
              placeholder={t(placeholder)}
              value={form.network[field]}
              onChangeText={(text) => form.change(field, text)}
              onFocus={ensureFocusedInputVisible}
              onSubmitEditing={() => focusAfter(field)}
              editable={!form.isBusy}
              returnKeyType={field === "explorerUrl" ? "done" : "next"}
              submitBehavior="submit"
              autoCapitalize="none"
              autoCorrect={false}
              keyboardType={field.endsWith("Url") ? "url" : "default"}
              style={problem && { borderColor: red }}
            />
            {problem && (
              <Text role="alert" variant="caption" style={{ color: red }}>
                {t(problem)}
              </Text>
            )}
          </View>
        );
      })}
      <Button loading={form.isBusy} onPress={() => void form.submit()} style={styles.add}>
        {t("settings:addNetwork")}
      </Button>
      <LoadingModal
        isOpen={form.dialog !== undefined}
        statusAPI={form.dialog ?? TaskExecutionState.IDLE}
        loadingText={t("common:processing")}
        doneText={t("settings:networkAdded")}
        errorText={t("settings:addingNetworkFailed")}
        errorSubText={t("settings:newNetwork.invalidRPCEndpoint")}
        backBtnText={t("settings:newNetwork.backToAddNetwork")}
        onRetry={() => void form.submit()}
        onClose={leaveDialog}
        onBack={leaveDialog}
      />
    </ScrollView>
  );
}

function useNetworkForm() {
  const [network, setNetwork] = useState(EMPTY_NETWORK);
  const [problems, setProblems] = useState<NetworkProblems>({});
  // Until the first submit, typing doesn't mark a field as wrong, so a half-typed URL isn't
  // reported too early.
  const [hasSubmitted, setHasSubmitted] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  // Undefined while the dialog is closed.
  const [dialog, setDialog] = useState<TaskExecutionState>();
  // Set from the start of a run until its result is there. Unlike isBusy, a ref changes at once,
  // so a second press before the next render can't start another run.
  const running = useRef<AbortController>(undefined);
  // Leaving the screen aborts the run, and addNetwork then doesn't store the network.
  useEffect(() => () => running.current?.abort(), []);

  const change = (field: NetworkField, typed: string) => {
    const text = cleanNetworkField(field, typed);
    setNetwork((all) => ({ ...all, [field]: text }));
    // This covers only what can be seen from the text itself. A message about a taken name
    // therefore disappears with the next change to the name, and comes back only if another submit
    // finds the name taken.
    const problem = hasSubmitted ? problemOf(field, text) : undefined;
    setProblems((all) => ({ ...all, [field]: problem }));
  };

  const submit = async () => {
    if (running.current) return;
    setHasSubmitted(true);
    const found = problemsOf(network);
    setProblems(found);
    // problemsOf leaves out fields without a problem, so an empty object means that the form can
    // be sent.
    if (Object.keys(found).length > 0) return;

    const run = new AbortController();
    running.current = run;
    setIsBusy(true);
    // The dialog is still open if this is a retry, and it shows progress at once. In a first run
    // it opens only when the node is probed, so a problem with the name or the name service
    // appears in the form without any dialog.
    const isRetry = dialog !== undefined;
    if (isRetry) setDialog(TaskExecutionState.PENDING);
    const result = await addNetwork(network, {
      onProbeNode: () => setDialog(TaskExecutionState.PENDING),
      signal: run.signal,
    });
    // Cleared before the result is shown, as submit would otherwise ignore a retry.
    running.current = undefined;
    setIsBusy(false);
    if (result.kind === "added") return setDialog(TaskExecutionState.SUCCESS);
    if (result.kind === "problem") setProblems(result.problems);
    // If a retry finds a problem in the form, the error dialog stays open. The form behind it shows what has to change.
    const staysOpen = result.kind === "rejected" || isRetry;
    setDialog(staysOpen ? TaskExecutionState.ERROR : undefined);
  };

  return {
    network,
    problems,
    isBusy,
    dialog,
    change,
    submit,
    closeDialog: () => setDialog(undefined),
  };
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 16 },
  warning: { flexDirection: "row", gap: 12, padding: 12, borderRadius: RADIUS.card },
  warningText: { flex: 1 },
  field: { gap: 6 },
  add: { marginTop: 8 },
});
