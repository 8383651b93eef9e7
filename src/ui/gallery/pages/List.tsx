/*
 * Shows the result of `payments(10_000)` in a virtualized list. The fixed row height lets it
 * compute positions, such as `3 * ROW_HEIGHT` for index 3, without measuring.
 */
import { useState } from "react";
import { FlatList } from "react-native";
import { PaymentRow, payments, ROW_HEIGHT } from "../rows";

export function List() {
  // The initializer runs once per mount, so rerenders keep the same array.
  const [rows] = useState(() => payments(10_000));
  return (
    <FlatList
      testID="long-list"
      data={rows}
      keyExtractor={({ id }) => String(id)}
      getItemLayout={(_, index) => ({ length: ROW_HEIGHT, offset: ROW_HEIGHT * index, index })}
      renderItem={({ item }) => <PaymentRow {...item} />}
    />
  );
}
