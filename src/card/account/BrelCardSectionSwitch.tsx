import { useWindowDimensions } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { SectionSwitch } from "@/ui/buttons/SectionSwitch";

export type CardSection = "card" | "remit";

type Props = { section: CardSection; onChange: (section: CardSection) => void };

/** How much of the header's width its three controls and side margins take up. */
const HEADER_CONTROLS_WIDTH = 167;

/** The switch between the card and remittances in the tab's header. */
export function BrelCardSectionSwitch({ section, onChange }: Props) {
  const { t } = useTranslation("navigation");
  const { width } = useWindowDimensions();
  const sections = [
    { value: "card", label: t("screenTitle.card") },
    { value: "remit", label: t("screenTitle.remit") },
  ] as const;
  return (
    <SectionSwitch
      sections={sections}
      selected={section}
      onSelect={onChange}
      style={{ alignSelf: "flex-start", maxWidth: width - HEADER_CONTROLS_WIDTH }}
    />
  );
}
