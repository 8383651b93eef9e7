import { type ReactNode, useState } from "react";
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { HistoryList } from "@/ui/history/HistoryList";
import { LineIcon } from "@/ui/icons/LineIcon";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import { OtherAssetsTransactionHistoryItem } from "./OtherAssetsTransactionHistoryItem";
import { Placeholder } from "./Placeholder";
import { TransactionFilterDrawer } from "./TransactionFilterDrawer";
import type { HistoryFeed } from "./useHistoryFeed";

type Props = {
  feed: HistoryFeed;
  /** Rejects if something couldn't be loaded. */
  onRefresh: () => Promise<unknown>;
  /** Shown above the history's heading. */
  header: ReactNode;
  contentStyle?: StyleProp<ViewStyle>;
};

/** The layout shared by the home screen and the page of an asset: a header, and the transaction history below it. */
export function OtherAssetsHistory({ feed, onRefresh, header, contentStyle }: Props) {
  const { t } = useTranslation("otherAssets");
  const [isFilterOpen, setIsFilterOpen] = useState(false);
  const hidesSmall = useUIPreferencesStore((state) => state.otherAssetsHideSmallTransfers);
  const setHidesSmall = useUIPreferencesStore((state) => state.setOtherAssetsHideSmallTransfers);
  return (
    <>
      <HistoryList
        rows={feed.shown}
        pages={feed.pages}
        keyOf={keyOf}
        timeOf={timeOf}
        renderRow={renderRow}
        onRefresh={onRefresh}
        contentStyle={contentStyle}
        header={
          <>
            {header}
            <HistoryHeading isFilterOpen={isFilterOpen} onFilter={() => setIsFilterOpen(true)} />
          </>
        }
        emptyNotice={
          <Placeholder>
            {t(feed.isAllHidden ? "transactions.filteredEmpty" : "transactions.empty")}
          </Placeholder>
        }
      />
      <TransactionFilterDrawer
        visible={isFilterOpen}
        hideSmallTransfers={hidesSmall}
        onClose={() => setIsFilterOpen(false)}
        onConfirm={(isHidden) => {
          setHidesSmall(isHidden);
          setIsFilterOpen(false);
        }}
      />
    </>
  );
}

const keyOf = ({ uniqueId, txId, transferType, network }: OtherAssetsHistoryRow) =>
  `${uniqueId || txId}:${transferType}:${network}`;
const timeOf = ({ blockTimestamp }: OtherAssetsHistoryRow) => blockTimestamp;
const renderRow = (row: OtherAssetsHistoryRow) => (
  <OtherAssetsTransactionHistoryItem transaction={row} />
);

type HeadingProps = { isFilterOpen: boolean; onFilter: () => void };

function HistoryHeading({ isFilterOpen, onFilter }: HeadingProps) {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.heading}>
      <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {t("transactions.heading")}
      </Text>
      <IconTouch
        aria-label={t("transactions.filters")}
        aria-expanded={isFilterOpen}
        onPress={onFilter}
      >
        <LineIcon name="filter" size={20} color={colorScheme.lightestGray} />
      </IconTouch>
    </View>
  );
}

const styles = StyleSheet.create({
  heading: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    minHeight: 44,
    marginTop: 8,
    paddingLeft: SCREEN_PADDING,
    paddingRight: 4,
  },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 20, lineHeight: 26 },
});
