/*
 * Lists accounts in a bottom sheet and reports the one that is pressed. Whether it is open comes
 * from the modal state stored under the given name, not from a prop, and both the header's button
 * and a choice close it through that state. The list grows with its rows up to a limit, then
 * scrolls.
 */
import { ScrollView, StyleSheet, View } from "react-native";
import type { ModalName } from "../modals/modalNames";
import { useModal } from "../modals/useModal";
import { BottomSheetDrawer } from "../sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "../sheets/BottomSheetModalHeader";
import { useSheetScroll } from "../sheets/useSheetScroll";
import { Text } from "../text/Text";
import { AccountRow, useAccountRowHeight } from "./AccountRow";

type Props = {
  modalName: ModalName;
  title: string;
  /** The kind of wallet, shown on every row. */
  kind: string;
  /** One row per wallet, with the name of its main account. */
  rows: readonly { name: string; address?: string; note?: string }[];
  /**
   * Compared with each row's name to mark the current one. If undefined, no row is marked.
   */
  nameInUse: string | undefined;
  /**
   * Gets the row's name, which is also its React key, so names must be unique within `rows`.
   */
  onChoose: (name: string) => void;
  /** Shown if there are no rows. */
  emptyText?: string;
};

const MIN_HEIGHT = 150;
/**
 * Limits the height, not the number of rows. At a row height of 70, two rows need 140 and get the
 * minimum of 150, three get 210, and eight get 350 and scroll.
 */
const ROWS_IN_VIEW = 5;

/** The sheet for switching accounts in the Vexa and Other Assets wallets. */
export function PickAccountSheet({
  modalName,
  title,
  kind,
  rows,
  nameInUse,
  onChoose,
  emptyText,
}: Props) {
  const { isOpen, close } = useModal(modalName);
  // The two belong together: the list's scroll props keep the offset that the drawer is given.
  const [scrollOffset, listScroll] = useSheetScroll();
  // Rows fill their parent, so each wrapper needs this height, and the list's maximum is computed
  // from the same value.
  const rowHeight = useAccountRowHeight();
  const rowsInView = Math.min(rows.length, ROWS_IN_VIEW);
  return (
    <BottomSheetDrawer
      visible={isOpen}
      label={title}
      onClose={close}
      contentScrollOffsetRef={scrollOffset}
    >
      <BottomSheetModalHeader title={title} onPressActionButton={close} />
      <ScrollView
        {...listScroll}
        style={{
          minHeight: MIN_HEIGHT,
          maxHeight: Math.max(rowsInView * rowHeight, MIN_HEIGHT),
        }}
      >
        {rows.length === 0 && (
          <Text variant="body" style={styles.empty}>
            {emptyText}
          </Text>
        )}
        {rows.map(({ name, ...row }) => (
          <View key={name} style={{ height: rowHeight }}>
            <AccountRow
              {...row}
              userName={name}
              kind={kind}
              isInUse={name === nameInUse}
              onPress={() => {
                // Called before the sheet closes, and not awaited.
                onChoose(name);
                close();
              }}
            />
          </View>
        ))}
      </ScrollView>
    </BottomSheetDrawer>
  );
}

const styles = StyleSheet.create({
  empty: { padding: 24, textAlign: "center" },
});
