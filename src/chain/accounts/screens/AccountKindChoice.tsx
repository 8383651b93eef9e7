/*
 * Shows a labelled group of radio buttons, one per entry of `kinds`, and reports the pressed one
 * to the caller, which holds the choice.
 */
import { View } from "react-native";
import type { PrivacyLevel } from "@/base/config/constants";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { RadioButton } from "@/ui/fields/RadioButton";

export type AccountKind = PrivacyLevel | "legacy";

type Props<Kind extends AccountKind> = {
  label: string;
  kinds: readonly (readonly [Kind, TextKey])[];
  /**
   * Wider than `Kind`, so the caller may pass a kind that isn't listed. No button is checked then.
   */
  chosen: AccountKind;
  onChoose: (kind: Kind) => void;
};

export function AccountKindChoice<Kind extends AccountKind>({
  label,
  kinds,
  chosen,
  onChoose,
}: Props<Kind>) {
  const { t } = useTranslation();
  return (
    <View role="radiogroup" aria-label={label}>
      {kinds.map(([kind, text]) => (
        <RadioButton
          key={kind}
          label={t(text)}
          checked={kind === chosen}
          onPress={() => onChoose(kind)}
        />
      ))}
    </View>
  );
}
