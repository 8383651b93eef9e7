/*
 * Opens the app's dialogs from buttons: questions go through the `useLocalConfirm` hook, while the
 * maintenance notice and the full cover share one state of this page. All of them are rendered at
 * the end of the page, after the sections.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppColors } from "@/base/theme/palette";
import { Button } from "@/ui/buttons/Button";
import { useLocalConfirm } from "@/ui/confirm/useLocalConfirm";
import { CustomModalWithAnimation } from "@/ui/layer/CustomModalWithAnimation";
import { MaintenanceModal } from "@/ui/maintenance/MaintenanceModal";
import { Text } from "@/ui/text/Text";
import { Section, Sections } from "../Section";

export function Dialogs() {
  // `confirm` asks the question and `confirmModal` is the element that goes with it, so it has to
  // stay in the rendered tree.
  const { confirm, confirmModal } = useLocalConfirm();
  // One value for both modals, so they can't be open together; undefined means neither is.
  const [open, setOpen] = useState<"maintenance" | "cover">();
  const close = () => setOpen(undefined);
  // `destructive` picks the words and is passed on to the dialog: `ask(true)` offers "Delete",
  // `ask(false)` "Leave". The answer isn't used, so confirming deletes nothing.
  const ask = (destructive: boolean) =>
    confirm({
      title: destructive ? "Delete this account?" : "Leave this page?",
      message: "You can't restore it without its recovery phrase.",
      cancelText: "Cancel",
      confirmText: destructive ? "Delete" : "Leave",
      destructive,
    });
  // Both modals stay mounted and only their `visible` changes, so closing one doesn't remove it
  // from the tree.
  return (
    <Sections>
      <Section title="ConfirmModal">
        <Button onPress={() => ask(false)}>Question</Button>
        <Button color="danger" onPress={() => ask(true)}>
          Destructive question
        </Button>
        <Button
          color="dark"
          onPress={() => confirm({ title: "Nothing to burn", confirmText: "OK" })}
        >
          Notice
        </Button>
      </Section>
      <Section title="MaintenanceModal">
        <Button onPress={() => setOpen("maintenance")}>Maintenance</Button>
      </Section>
      <Section title="CustomModalWithAnimation">
        <Button onPress={() => setOpen("cover")}>Cover the screen</Button>
      </Section>
      {confirmModal}
      <MaintenanceModal visible={open === "maintenance"} onConfirm={close} />
      <CustomModalWithAnimation
        visible={open === "cover"}
        label="Covered"
        onRequestClose={close}
        style={styles.ground}
      >
        <View style={styles.content}>
          <Text variant="h2" style={{ color: AppColors.white }}>
            On top of everything
          </Text>
          <Button onPress={close}>Close</Button>
        </View>
      </CustomModalWithAnimation>
    </Sections>
  );
}

/**
 * `content` fills the cover, which is what lets it center the text and the button on the screen.
 */
const styles = StyleSheet.create({
  ground: { backgroundColor: AppColors.blackOpacity90 },
  content: { flex: 1, alignItems: "center", justifyContent: "center", gap: 24 },
});
