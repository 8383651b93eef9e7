import { Pressable, StyleSheet, View } from "react-native";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { useTextScale } from "@/ui/text/useTextScale";
import { useTradeTheme } from "./tradeTheme";
import { TradeText } from "./TradeText";

type Choice<Id> = { id: Id; caption: string; note?: string };
type Props<Id> = {
  label: string;
  choices: readonly Choice<Id>[];
  /** Undefined if the user has typed a value of their own. */
  chosen: Id | undefined;
  onChoose: (id: Id) => void;
  disabled?: boolean;
  /** Shown as tabs that share the full width. */
  isBar?: boolean;
};

/** Lets the user choose one of several options, shown side by side. */
export function Choices<Id extends string | number | bigint>({
  label,
  choices,
  chosen,
  onChoose,
  disabled,
  isBar,
}: Props<Id>) {
  const { primary, borderColor } = useTradeTheme();
  const minWidth = MIN_TAB_WIDTH * useTextScale();
  return (
    <View role={isBar ? "tablist" : "radiogroup"} aria-label={label} style={styles.row}>
      {choices.map(({ id, caption, note }) => {
        const isChosen = id === chosen;
        return (
          <Pressable
            key={String(id)}
            role={isBar ? "tab" : "radio"}
            aria-label={note ? `${caption} ${note}` : caption}
            aria-checked={isBar ? undefined : isChosen}
            aria-selected={isBar ? isChosen : undefined}
            disabled={disabled}
            onPress={() => onChoose(id)}
            {...(!disabled && pressOnSpace(() => onChoose(id)))}
            style={({ pressed }) => [
              styles.choice,
              isBar && [styles.wide, { minWidth }],
              { borderColor: isChosen ? primary : borderColor },
              isChosen && { backgroundColor: isBar ? primary : `${primary}26` },
              (pressed || disabled) && styles.dimmed,
            ]}
          >
            <TradeText
              variant="strong"
              tone={isChosen ? "light" : "grey"}
              style={[styles.caption, isBar && isChosen && styles.onPrimary]}
            >
              {caption}
            </TradeText>
            {!!note && (
              <TradeText variant="caption" tone={isChosen ? "primary" : "grey"}>
                {note}
              </TradeText>
            )}
          </Pressable>
        );
      })}
    </View>
  );
}

/** Wide enough that long words aren't broken. */
const MIN_TAB_WIDTH = 88;

const styles = StyleSheet.create({
  // Without `maxWidth`, the choices wouldn't wrap next to a field.
  row: { flexDirection: "row", flexWrap: "wrap", gap: 8, maxWidth: "100%" },
  choice: {
    minHeight: TOUCH_SIZE,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderWidth: 1,
    borderRadius: 10,
  },
  wide: { flexGrow: 1, flexBasis: 0 },
  dimmed: { opacity: 0.6 },
  caption: { textAlign: "center" },
  onPrimary: { color: "#FFFFFF" },
});
