import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { Button } from "@/ui/buttons/Button";
import { TextField } from "@/ui/fields/TextField";
import { LongList } from "@/ui/lists/LongList";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { Text } from "@/ui/text/Text";
import { keyOfPayment, payments, renderPayment, ROW_HEIGHT } from "../rows";

/** Sheets over a long list, the way they open over a history. */
export function Sheets() {
  const [rows] = useState(() => payments(10_000));
  const [open, setOpen] = useState<"content" | "list" | "form">();
  const [note, setNote] = useState("");
  const [scrolled, listScroll] = useSheetScroll();
  const close = () => setOpen(undefined);
  const header = (title: string) => (
    <BottomSheetModalHeader title={title} onPressActionButton={close} />
  );
  return (
    <View style={styles.page}>
      <View style={styles.buttons}>
        <Button style={styles.button} onPress={() => setOpen("content")}>
          Content
        </Button>
        <Button style={styles.button} onPress={() => setOpen("list")}>
          List
        </Button>
        <Button style={styles.button} onPress={() => setOpen("form")}>
          Form
        </Button>
      </View>
      <LongList
        data={rows}
        rowHeight={ROW_HEIGHT}
        keyExtractor={keyOfPayment}
        renderItem={renderPayment}
      />
      <BottomSheetDrawer visible={open === "content"} label="Content" onClose={close}>
        {header("As tall as its content")}
        <View style={styles.content}>
          <Text variant="body">Drag its top down, tap outside it, or go back.</Text>
          <Button onPress={close}>Done</Button>
        </View>
      </BottomSheetDrawer>
      <BottomSheetDrawer
        visible={open === "list"}
        label="List"
        onClose={close}
        snapPoints={["72%"]}
        contentScrollOffsetRef={scrolled}
      >
        {header("Choose a payment")}
        <LongList
          testID="sheet-list"
          data={rows}
          rowHeight={ROW_HEIGHT}
          keyExtractor={keyOfPayment}
          renderItem={renderPayment}
          {...listScroll}
        />
      </BottomSheetDrawer>
      <BottomSheetDrawer
        visible={open === "form"}
        label="Form"
        onClose={close}
        keyboardBehavior="interactive"
        contentScrollOffsetRef={scrolled}
      >
        {header("A short form")}
        <View style={styles.content}>
          <TextField aria-label="Note" placeholder="Note" value={note} onChangeText={setNote} />
          <Button disabled={!note} onPress={close}>
            Save
          </Button>
        </View>
      </BottomSheetDrawer>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  buttons: { flexDirection: "row", gap: 8, padding: SCREEN_PADDING },
  button: { flex: 1 },
  content: { padding: SCREEN_PADDING, gap: 16 },
});
