/*
 * Shows the buttons in their colors and states, then the ways to copy a text and the switch that
 * hides balances. The color rows are built from the app's own color table, and the balance follows
 * the app's real preference, so those two samples change with the app. The rest is fixed text.
 */
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Button } from "@/ui/buttons/Button";
import { BUTTON_COLORS, type ButtonColor } from "@/ui/buttons/buttonColors";
import { IconButton } from "@/ui/buttons/IconButton";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { CopyableAddress } from "@/ui/copy/CopyableAddress";
import { CopyButton } from "@/ui/copy/CopyButton";
import { useCopyToast } from "@/ui/copy/useCopyToast";
import { LineIcon } from "@/ui/icons/LineIcon";
import { HorizontalStack } from "@/ui/layout/stacks";
import { BalanceEyeToggle } from "@/ui/preferences/BalanceEyeToggle";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import { Section, Sections } from "../Section";

/**
 * `Object.keys` is typed as plain strings, so the cast brings the color names back. A color added
 * to the table gets its row in both button sections without a change here.
 */
const COLORS = Object.keys(BUTTON_COLORS) as ButtonColor[];
/**
 * The whole sample address is what gets copied; the text shown for it below is a shortened form
 * written by hand, so change both together.
 */
const ADDRESS = "kel012061f8c3b7d9ae04425566778899aabbccddeeff00112233";

/**
 * `IconButton` takes a component, not an element, and passes it the color to draw in. Both icons
 * are defined outside `Buttons`, since a component created during a render would be a new type
 * each time and its icon would be mounted anew.
 */
const Send = ({ color }: { color: string }) => <LineIcon name="send" size={20} color={color} />;
const Down = ({ color }: { color: string }) => (
  <LineIcon name="chevronDown" size={18} color={color} />
);

/**
 * Disabled and loading buttons stand beside the normal one of the same color, so their differences
 * show at a glance.
 */
export function Buttons() {
  const copyToast = useCopyToast();
  const { colorScheme } = useColorMode();
  // Selects just this one preference, so other changes in the store don't render the page again.
  // When it changes, `maskValue` gets the new flag and the balance is masked or shown.
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  return (
    <Sections>
      <Section title="Button">
        {COLORS.map((color) => (
          <HorizontalStack key={color} spacing={8}>
            <Button color={color} style={styles.third}>
              {color}
            </Button>
            <Button color={color} style={styles.third} disabled>
              disabled
            </Button>
            <Button color={color} style={styles.third} loading>
              loading
            </Button>
          </HorizontalStack>
        ))}
        <HorizontalStack spacing={8}>
          <OutlinedButton style={styles.third}>outlined</OutlinedButton>
          <OutlinedButton style={styles.third} frame="neutral">
            neutral
          </OutlinedButton>
        </HorizontalStack>
      </Section>
      <Section title="IconButton">
        {COLORS.map((color) => (
          <HorizontalStack key={color} spacing={8}>
            <IconButton color={color} style={styles.third} IconLeft={Send}>
              {color}
            </IconButton>
            <IconButton color={color} style={styles.third} IconRight={Down} disabled>
              disabled
            </IconButton>
          </HorizontalStack>
        ))}
      </Section>
      <Section title="CopyableAddress, CopyButton, useCopyToast">
        <CopyableAddress value={ADDRESS}>
          <Text variant="mono">kel012061f8c...112233</Text>
        </CopyableAddress>
        <View style={styles.row}>
          <Text variant="body">Transaction 5f1c...9a</Text>
          <CopyButton value="5f1c9a" />
        </View>
        <Button color="dark" onPress={() => copyToast(ADDRESS)}>
          Copy with a toast
        </Button>
      </Section>
      <Section title="BalanceEyeToggle">
        <View style={styles.row}>
          <Text variant="h1" style={{ color: colorScheme.lightestGray }}>
            {maskValue("12,480.50 KELV", isHidden)}
          </Text>
          <BalanceEyeToggle color={colorScheme.text} />
        </View>
      </Section>
    </Sections>
  );
}

/**
 * `third` only shares a row evenly: three buttons get a third each, while the rows of two get
 * halves.
 */
const styles = StyleSheet.create({
  third: { flex: 1 },
  row: { flexDirection: "row", alignItems: "center" },
});
