import { useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { byLabelOrValue, ChoiceSheet, type Matches, type Option } from "./ChoiceSheet";
import { FieldBox } from "./FieldBox";

type Props = {
  title: string;
  placeholder: string;
  value: string;
  options: readonly Option[];
  onChange: (value: string) => void;
};
type ChoiceProps = Props & {
  /** Shown instead of the chosen option's label. */
  text?: string;
  disabled?: boolean;
  readOnly?: boolean;
  search?: { placeholder: string; matches: Matches };
};

/** A field that opens a sheet with its options. */
export function ChoiceField({
  title,
  placeholder,
  value,
  options,
  onChange,
  text = options.find((option) => option.value === value)?.label,
  disabled,
  readOnly,
  search,
}: ChoiceProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <FieldBox
        label={title}
        text={text}
        placeholder={placeholder}
        disabled={disabled}
        readOnly={readOnly}
        onPress={() => setIsOpen(true)}
      />
      <ChoiceSheet
        visible={isOpen}
        title={title}
        options={options}
        value={value}
        onChoose={onChange}
        onClose={() => setIsOpen(false)}
        search={search}
      />
    </>
  );
}

/** For a few options. */
export const BrelSelectField = (props: Props) => <ChoiceField {...props} />;

type SearchProps = Props & Pick<ChoiceProps, "disabled" | "readOnly">;

/** For many options, with a search field. */
export function BrelSearchSelectField(props: SearchProps) {
  const { t } = useTranslation("card");
  const search = { placeholder: t("dezivuKyc.search"), matches: byLabelOrValue };
  return <ChoiceField {...props} search={search} />;
}
