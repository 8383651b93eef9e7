import { useState } from "react";
import { View } from "react-native";
import { LongList } from "@/ui/lists/LongList";
import { hiddenRefreshControlProps } from "@/ui/refresh/hiddenRefreshControlProps";
import { RefreshControl } from "@/ui/refresh/RefreshControl";
import { RefreshStatusIndicator } from "@/ui/refresh/RefreshStatusIndicator";
import { useRefreshStatus } from "@/ui/refresh/useRefreshStatus";
import { keyOfPayment, payments, renderPayment, ROW_HEIGHT } from "../rows";

/** A long history that can be pulled to refresh. */
export function List() {
  const [rows] = useState(() => payments(10_000));
  const { status, run, isRefreshing } = useRefreshStatus();
  return (
    <View style={{ flex: 1 }}>
      <LongList
        testID="long-list"
        data={rows}
        rowHeight={ROW_HEIGHT}
        keyExtractor={keyOfPayment}
        renderItem={renderPayment}
        refreshControl={
          <RefreshControl
            {...hiddenRefreshControlProps}
            refreshing={isRefreshing}
            onRefresh={() => run(() => Promise.resolve())}
          />
        }
      />
      <RefreshStatusIndicator status={status} />
    </View>
  );
}
