import { useState } from "react";
import { ScrollView } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useTranslation } from "@/i18n/useTranslation";
import { TextField } from "@/ui/fields/TextField";
import { LongList } from "@/ui/lists/LongList";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { SelectModalItem } from "@/ui/sheets/SelectModalItem";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";

/** Each option's `value` must be unique. */
export type Option = { value: string; label: string };

/** `search` is trimmed and in lower case. */
export type Matches = (option: Option, search: string) => boolean;

export const byLabelOrValue: Matches = ({ label, value }, search) =>
  label.toLowerCase().includes(search) || value.toLowerCase().startsWith(search);

type Props = {
  visible: boolean;
  title: string;
  options: readonly Option[];
  value: string;
  onChoose: (value: string) => void;
  onClose: () => void;
  /** Makes the sheet taller and adds a search field. */
  search?: { placeholder: string; matches: Matches };
};

export function ChoiceSheet({ visible, search, ...choice }: Props) {
  const { t } = useTranslation("common");
  const [scrolled, listScroll] = useSheetScroll();
  const { title, onClose } = choice;
  return (
    <BottomSheetDrawer
      visible={visible}
      label={title}
      onClose={onClose}
      contentScrollOffsetRef={scrolled}
      keyboardBehavior={search && "interactive"}
      {...(search && { snapPoints: ["80%"], enableDynamicSizing: false })}
    >
      <BottomSheetModalHeader
        title={title}
        actionLabel={t("cancel")}
        onPressActionButton={onClose}
      />
      {search ? (
        <SearchedChoices {...choice} search={search} listScroll={listScroll} />
      ) : (
        <Choices {...choice} listScroll={listScroll} />
      )}
    </BottomSheetDrawer>
  );
}

type ListProps = Omit<Props, "visible" | "search"> & {
  listScroll: ReturnType<typeof useSheetScroll>[1];
};

const ROW_HEIGHT = 55;

function createRowRenderer({
  value,
  onChoose,
  onClose,
}: Pick<ListProps, "value" | "onChoose" | "onClose">) {
  return (option: Option) => (
    <SelectModalItem
      key={option.value}
      value={option.value}
      currentSelected={value}
      onPress={() => {
        onChoose(option.value);
        onClose();
      }}
    >
      {option.label}
    </SelectModalItem>
  );
}

function Choices({ options, listScroll, ...choice }: ListProps) {
  const { bottom } = useSafeAreaInsets();
  const row = createRowRenderer(choice);
  return (
    <ScrollView {...listScroll} contentContainerStyle={{ paddingBottom: bottom + 8 }}>
      {options.map(row)}
    </ScrollView>
  );
}

/** Mounted together with the sheet, so that the search is empty each time it opens. */
function SearchedChoices({
  options,
  listScroll,
  search,
  ...choice
}: ListProps & { search: NonNullable<Props["search"]> }) {
  const { bottom } = useSafeAreaInsets();
  const [typed, setTyped] = useState("");
  const row = createRowRenderer(choice);
  const wanted = typed.trim().toLowerCase();
  const found = wanted ? options.filter((option) => search.matches(option, wanted)) : options;
  return (
    <LongList
      data={found}
      rowHeight={ROW_HEIGHT}
      keyExtractor={({ value }) => value}
      renderItem={({ item }) => row(item)}
      {...listScroll}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={{ paddingBottom: bottom + 8 }}
      ListHeaderComponent={
        <TextField
          value={typed}
          onChangeText={setTyped}
          placeholder={search.placeholder}
          aria-label={search.placeholder}
          autoCapitalize="none"
          autoCorrect={false}
          style={{ margin: 16 }}
        />
      }
    />
  );
}
