import type { ComponentProps, ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { ExternalLinkButton } from "../../buttons/ExternalLinkButton";
import { useBottomCtaPadding } from "../../layout/useBottomCtaPadding";
import { PAGE_COLUMN, SCREEN_PADDING } from "../../measures/measures";
import { AddressFieldsCopy } from "./AddressFieldsCopy";
import { TransactionDetailAmount } from "./TransactionDetailAmount";

type Addresses = ComponentProps<typeof AddressFieldsCopy>["addresses"];

type Props = {
  amount: ComponentProps<typeof TransactionDetailAmount>;
  /** `DetailCells`, and anything that belongs with them. */
  children: ReactNode;
  from: Addresses;
  to: Addresses;
  /** Omitted if the chain has no explorer. */
  explorer?: { url: string | undefined; caption: string };
};

/** A transaction on any chain: its amount, details, and addresses, and a link to the chain's explorer. */
export function TransactionDetailPage({ amount, children, from, to, explorer }: Props) {
  const bottomPadding = useBottomCtaPadding();
  return (
    <View style={styles.screen}>
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.content}>
        <TransactionDetailAmount {...amount} />
        <Divider />
        {children}
        <Divider />
        <AddressFieldsCopy type="from" addresses={from} />
        <AddressFieldsCopy type="to" addresses={to} />
      </ScrollView>
      {explorer && (
        <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
          <ExternalLinkButton url={explorer.url}>{explorer.caption}</ExternalLinkButton>
        </View>
      )}
    </View>
  );
}

function Divider() {
  const { colorScheme } = useColorMode();
  return <View style={[styles.divider, { backgroundColor: colorScheme.borderSubtle }]} />;
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { gap: 20, padding: SCREEN_PADDING },
  divider: { height: 1 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 8 },
});
