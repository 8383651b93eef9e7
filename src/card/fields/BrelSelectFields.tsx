import { useState } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { byLabelOrValue, ChoiceSheet, type Option } from "./ChoiceSheet";
import { FieldBox } from "./FieldBox";

type Props = {
  title: string;
  placeholder: string;
  value: string;
  options: readonly Option[];
  onChange: (value: string) => void;
};

const labelOf = (options: readonly Option[], value: string) =>
  options.find((option) => option.value === value)?.label;

/** One of a few. */
export function BrelSelectField({ title, placeholder, value, options, onChange }: Props) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <FieldBox
        label={title}
        text={labelOf(options, value)}
        placeholder={placeholder}
        onPress={() => setIsOpen(true)}
      />
      <ChoiceSheet
        visible={isOpen}
        title={title}
        options={options}
        value={value}
        onChoose={onChange}
        onClose={() => setIsOpen(false)}
      />
    </>
  );
}

type SearchProps = Props & { disabled?: boolean; readOnly?: boolean };

/** One of many. */
export function BrelSearchSelectField({
  title,
  placeholder,
  value,
  options,
  onChange,
  disabled,
  readOnly,
}: SearchProps) {
  const { t } = useTranslation("card");
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <FieldBox
        label={title}
        text={labelOf(options, value)}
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
        search={{ placeholder: t("dezivuKyc.search"), matches: byLabelOrValue }}
      />
    </>
  );
}
