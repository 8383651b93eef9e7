/*
 * Shows how a transfer ended: a header coloured by tone, the amount, a card of details and a
 * footer button that leaves the page. The caller supplies the header's texts and tone in
 * `outcome`, and the page formats the transfer's own values. `ResultHeader` looks the tone up in
 * `TONES` and takes the remaining colours from the current colour scheme. If `saveTo` is set, the
 * offer to save the recipient follows the card and scrolls the page to its end through the ref in
 * `formScroll`.
 */
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { formatNumber } from "@/base/amounts/formatNumber";
import type { NetworkMode } from "@/base/config/networkModes";
import { formatTxDateTime } from "@/base/dates/txDateTime";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import type { AddressBookChainType } from "@/contacts/chains";
import { PostTransferSaveContact } from "@/contacts/PostTransferSaveContact";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { ResultAlert } from "@/ui/loading/ResultAlert";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";

type ResultTone = "good" | "bad" | "doubt" | "waiting";

/**
 * The page spreads this whole object onto `ResultHeader`, so the field names here are also that
 * component's prop names.
 */
type ResultTexts = {
  icon: LineIconName;
  tone: ResultTone;
  title: string;
  description?: string;
  /** Whether the description says why the transfer failed. If so, it's shown in red. */
  isReason?: boolean;
};

type Props = {
  /** Which translations to use. */
  wallet: "vexa" | "otherAssets";
  outcome: ResultTexts;
  transfer: {
    /**
     * Shown shortened in the card, while the row's `copyValue` gets the full hash.
     */
    txHash: string;
    /** In coins or tokens, not in base units. */
    amount: string;
    assetSymbol: string;
    fromAddress: string;
    toAddress: string;
    /**
     * Handed unchanged to `formatTxDateTime`, so it must be in the unit that function expects.
     */
    timestamp: number;
  };
  /** With its unit. */
  fee: string;
  /** If set, the page offers to save the recipient as a contact on this chain. */
  saveTo?: { chainType: AddressBookChainType; networkMode: NetworkMode };
  /**
   * The page doesn't navigate by itself. The footer button calls this, and the caller decides
   * where to go.
   */
  onLeave: () => void;
};

/** The outcome of a transfer on Vexa or on one of the other chains. */
export function TransferResultPage({ wallet, outcome, transfer, fee, saveTo, onLeave }: Props) {
  // The keys below are the same for either wallet, so both sets of translations need every
  // `transactionResult` entry used here.
  const { t, language } = useTranslation(wallet);
  const { colorScheme } = useColorMode();
  const bottomPadding = useBottomCtaPadding();
  // The keyboard's height is added to the content's bottom padding, so that the last content can
  // still be scrolled above an open keyboard. `formScroll` also carries the ref for `onReveal`,
  // which waits for an animation frame before scrolling, so that the revealed content can count
  // towards the end of the page.
  const { formScroll, keyboardHeight } = useFormScroll();
  const { txHash, toAddress } = transfer;
  // Kept out of `styles` because it depends on the colour scheme, whereas `styles` is built once
  // when the module loads.
  const strong = { color: colorScheme.lightestGray };
  return (
    <View style={styles.screen}>
      <ScrollView
        {...formScroll}
        contentContainerStyle={[styles.content, { paddingBottom: SCREEN_PADDING + keyboardHeight }]}
      >
        <ResultHeader {...outcome} />
        <Text style={[styles.amount, strong]}>
          {formatNumber(transfer.amount)}
          <Text style={[styles.unit, strong]}> {transfer.assetSymbol}</Text>
        </Text>
        <SummaryCard>
          <SummaryRow
            mono
            label={t("transactionResult.from")}
            value={truncateWalletAddress(transfer.fromAddress, 8, 6)}
          />
          <SummaryRow
            mono
            label={t("transactionResult.to")}
            value={truncateWalletAddress(toAddress, 8, 6)}
          />
          <SummaryRow
            label={t("transactionResult.transferDate")}
            value={formatTxDateTime({ date: transfer.timestamp, lng: language })}
          />
          <SummaryRow
            mono
            label={t("transactionResult.txid")}
            value={truncateWalletAddress(txHash, 8, 4)}
            copyValue={txHash}
          />
          <SummaryRow label={t("transactionResult.fee")} value={fee} />
        </SummaryCard>
        {saveTo && (
          <PostTransferSaveContact
            {...saveTo}
            address={toAddress}
            onReveal={() => requestAnimationFrame(() => formScroll.ref.current?.scrollToEnd())}
          />
        )}
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        <Button onPress={onLeave}>{t("transactionResult.backToWallet")}</Button>
      </View>
    </View>
  );
}

/**
 * A description that gives the reason for a failure is red at full opacity. Any other takes the
 * title's colour at 0.7 opacity. A missing or empty description renders no text element at all.
 */
function ResultHeader({ icon, tone, title, description, isReason = false }: ResultTexts) {
  const { colorScheme } = useColorMode();
  const strong = { color: colorScheme.lightestGray };
  // For example, `bad` gives a #EF4444 icon on the red ground. `waiting` has no colour of its own,
  // so its icon falls back to the scheme's primary colour, on a transparent disc.
  const { color, ground } = TONES[tone];
  return (
    <ResultAlert style={styles.header}>
      <View style={[styles.disc, { backgroundColor: ground }]}>
        <LineIcon name={icon} size={32} color={color ?? colorScheme.primary} />
      </View>
      <Text role="heading" style={[styles.title, strong]}>
        {title}
      </Text>
      {!!description && (
        <Text
          style={[
            styles.description,
            isReason ? { color: colorScheme.redPrimary } : [styles.dimmed, strong],
          ]}
        >
          {description}
        </Text>
      )}
    </ResultAlert>
  );
}

/**
 * The `Record` type makes the compiler demand an entry for each tone, so a new `ResultTone` can't
 * be forgotten here. Leave out `color` only where the icon should follow the colour scheme.
 */
const TONES: Record<ResultTone, { color?: string; ground: string }> = {
  good: { color: "#67A421", ground: AppColors.bgGreenTransparent },
  bad: { color: "#EF4444", ground: AppColors.bgRedTransparent },
  doubt: { color: AppColors.unconfirmStatus, ground: AppColors.bgYellowTransparent },
  waiting: { ground: "transparent" },
};

/**
 * The disc is a circle because its radius of 32 is half its side of 64, so change them together.
 * The 32-point icon then has 16 points around it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { padding: SCREEN_PADDING, gap: 24 },
  header: { alignItems: "center", gap: 8 },
  disc: { width: 64, height: 64, alignItems: "center", justifyContent: "center", borderRadius: 32 },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 26, textAlign: "center" },
  description: {
    maxWidth: 340,
    fontFamily: "Manrope_500",
    fontSize: 13,
    lineHeight: 20,
    textAlign: "center",
  },
  dimmed: { opacity: 0.7 },
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 32, lineHeight: 42, textAlign: "center" },
  unit: { fontFamily: "SpaceGrotesk_500", fontSize: 18, opacity: 0.7 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
});
