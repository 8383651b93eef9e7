/*
 * Draws the identity form's rows, from the name down to the submit button, for all three kinds of
 * form. The rows keep no values: they read them from the `form` object and report each change to
 * it, so validation, scrolling and submitting stay in one place. Row connects a field to its error
 * state, and TextRow and DateRow build on it. The kind decides which rows, labels and document
 * types appear, while the photos follow the form's slots.
 */
import { useState, type ComponentProps, type ReactNode } from "react";
import { View } from "react-native";
import { withAsciiDigits } from "@/base/amounts/asciiDigits";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { TextField } from "@/ui/fields/TextField";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useColorMode } from "@/base/settings/useColorMode";
import { BrelDateField } from "../fields/BrelDateField";
import { BrelSearchSelectField, BrelSelectField } from "../fields/BrelSelectFields";
import type { Option } from "../fields/ChoiceSheet";
import { FormRow } from "../components/FormRow";
import { Hint } from "../components/Section";
import { brelDezivuAreaCodes, brelDezivuCities } from "../client/cardCalls";
import { useBrelQuery } from "../client/cardQueries";
import {
  addressProblems,
  ADULT_YEARS,
  isAdultBirthday,
  hasTurned18,
  realDay,
  TEVAU_TYPE_OF,
  TEVAU_TYPES,
  type IdentityKey,
  type IdentityValues,
  type PhotoSlot,
} from "./identityForm";
import { PhotoField } from "./PhotoField";
import { LIST_QUERY_OPTIONS, type IdentityForm } from "./useIdentityForm";

/**
 * `children` is a function because the field needs the translated label too, as its title or for
 * screen readers.
 */
type RowProps = {
  form: IdentityForm;
  name: IdentityKey;
  label: TextKey;
  accessory?: ReactNode;
  children: (label: string) => ReactNode;
};

/** A field that the form can scroll to. Its label turns red if something is wrong with it. */
export function Row({ form, name, label, accessory, children }: RowProps) {
  // No namespace is given, because the labels are complete keys such as "card:kyc.country".
  const { t } = useTranslation();
  const caption = t(label);
  // The form holds at most one such problem at a time, for example a phone number that is already
  // taken. Only the row it belongs to shows the message.
  const taken = form.fieldProblem?.field === name ? t(form.fieldProblem.key) : undefined;
  return (
    <FormRow
      ref={form.rowRef(name)}
      label={caption}
      accessory={accessory}
      isWrong={form.isWrong(name)}
      attempts={form.attempts}
      problem={taken}
    >
      {children(caption)}
    </FormRow>
  );
}

/**
 * The name is narrowed to the keys of the values, because this row reads and writes
 * form.values[name]. Photo slots have no entry there.
 */
type TextRowProps = Pick<RowProps, "form" | "label"> & {
  name: keyof IdentityValues;
} & Pick<ComponentProps<typeof TextField>, "autoCapitalize" | "keyboardType" | "autoComplete">;

/**
 * Each change goes through withAsciiDigits before it's stored. Since the field shows the stored
 * value, the user sees exactly what will be submitted.
 */
function TextRow({ form, name, label, ...input }: TextRowProps) {
  return (
    <Row form={form} name={name} label={label}>
      {(caption) => (
        <TextField
          value={form.values[name]}
          onChangeText={(text) => form.change({ [name]: withAsciiDigits(text) })}
          aria-label={caption}
          autoCorrect={false}
          {...input}
        />
      )}
    </Row>
  );
}

type Years = { minYear: number; maxYear: number };
/**
 * Only these three values hold dates, and the type keeps other fields from being given a date
 * picker.
 */
type DateRowProps = Pick<RowProps, "form" | "label" | "accessory"> & {
  name: "birthday" | "issueDate" | "expiryDate";
  years: Years;
};

function DateRow({ form, name, label, accessory, years }: DateRowProps) {
  const { t } = useTranslation("card");
  return (
    <Row form={form} name={name} label={label} accessory={accessory}>
      {(caption) => (
        <BrelDateField
          title={caption}
          placeholder={t("kyc.selectDate")}
          value={form.values[name]}
          onChange={(date) => form.change({ [name]: date })}
          {...years}
        />
      )}
    </Row>
  );
}

/** The rest of the form, below the country and nationality, including the submit button. */
export function IdentityRows({ form }: { form: IdentityForm }) {
  const { t } = useTranslation("card");
  const { kind, year, values } = form;
  const isDezivu = kind === "dezivu";
  const isScreen = kind === "screen";
  // An empty or impossible date, such as "2001-02-30", isn't reported as a minor's. The picker
  // only limits whole years, so a birthday later in the last allowed year has to be caught here.
  // The two age tests differ on leap days: on 2028-02-29, someone born on 2010-03-01 passes
  // isAdultBirthday, but not hasTurned18. The "screen" form warns at once, the others only after
  // an attempt to submit.
  const isMinor =
    realDay(values.birthday) !== undefined &&
    !(isScreen ? hasTurned18 : isAdultBirthday)(values.birthday);
  return (
    <>
      <TextRow
        form={form}
        name="firstName"
        label={isScreen ? "card:kyc.firstName" : "card:dezivuKyc.firstName"}
      />
      <TextRow
        form={form}
        name="lastName"
        label={isScreen ? "card:kyc.lastName" : "card:dezivuKyc.lastName"}
      />
      <DateRow
        form={form}
        name="birthday"
        label="card:kyc.birthday"
        years={{ minYear: year - 100, maxYear: year - ADULT_YEARS }}
      />
      {isMinor && (isScreen || form.attempts > 0) && (
        <FieldMessage>{t("kyc.errUnder18")}</FieldMessage>
      )}
      {isDezivu && <ResidenceRows form={form} />}
      {!isScreen && (
        <Row form={form} name="gender" label="card:dezivuKyc.gender">
          {(caption) => (
            <BrelSelectField
              title={caption}
              placeholder={caption}
              value={values.gender}
              options={[
                { value: "M", label: t("dezivuKyc.genderM") },
                { value: "F", label: t("dezivuKyc.genderF") },
              ]}
              onChange={(gender) => form.change({ gender })}
            />
          )}
        </Row>
      )}
      <DocumentRows form={form} />
      {form.error && (
        <View ref={form.errorRow}>
          <FieldMessage>{form.error}</FieldMessage>
        </View>
      )}
      <Button loading={form.isSubmitting} onPress={form.handleSubmit}>
        {t("kyc.submit")}
      </Button>
    </>
  );
}

/**
 * Gives both lists a common type in which the name is optional, and turns a list that hasn't
 * loaded yet into an empty one. The callers can then map it without checking.
 */
const named = (list: readonly { code: string; name?: string }[] = []) => list;

/** The user's address and phone number. */
function ResidenceRows({ form }: { form: IdentityForm }) {
  const { t } = useTranslation("card");
  const { country, town, areaCode, address } = form.values;
  // The country is part of the key, so each country's cities are cached separately and a change
  // loads the matching list. Without a country there's nothing to request, and the town selector
  // is disabled.
  const cities = useBrelQuery({
    key: ["dezivuCities", country],
    read: () => brelDezivuCities(country),
    enabled: country !== "",
    ...LIST_QUERY_OPTIONS,
  });
  // Calling codes don't depend on the country, so one list serves every selection.
  const areaCodes = useBrelQuery({
    key: ["dezivuAreaCodes"],
    read: brelDezivuAreaCodes,
    ...LIST_QUERY_OPTIONS,
  });
  // Address problems are shown while the user types, without waiting for a submission. Each broken
  // rule gets its own message, so there can be several at once.
  return (
    <>
      <Row form={form} name="town" label="card:dezivuKyc.city">
        {(caption) => (
          <BrelSearchSelectField
            title={caption}
            placeholder={t(country ? "dezivuKyc.cityPlaceholder" : "dezivuKyc.selectCountryFirst")}
            disabled={!country}
            value={town}
            options={named(cities.data).map(({ code, name }) => ({
              value: code,
              label: name ?? code,
            }))}
            onChange={(next) => form.change({ town: next })}
          />
        )}
      </Row>
      <TextRow form={form} name="address" label="card:dezivuKyc.address" />
      {addressProblems(address).map(({ key, max }) => (
        <FieldMessage key={key}>{t(key, { max })}</FieldMessage>
      ))}
      <TextRow
        form={form}
        name="postCode"
        label="card:dezivuKyc.postCode"
        autoCapitalize="characters"
      />
      <Row form={form} name="areaCode" label="card:dezivuKyc.areaCode">
        {(caption) => (
          <BrelSearchSelectField
            title={caption}
            placeholder={caption}
            value={areaCode}
            options={named(areaCodes.data).map(({ code, name }) => ({
              value: code,
              label: `${code} ${name ?? ""}`,
            }))}
            onChange={(next) => form.change({ areaCode: next })}
          />
        )}
      </Row>
      <TextRow form={form} name="mobile" label="card:dezivuKyc.mobile" keyboardType="phone-pad" />
    </>
  );
}

/**
 * Sets the order on the screen. Whether a photo is asked for at all is up to the form's slots: a
 * passport, for example, has no back.
 */
const PHOTOS: readonly (readonly [PhotoSlot, TextKey])[] = [
  ["front", "card:kyc.photoFront"],
  ["back", "card:kyc.photoBack"],
  ["hold", "card:dezivuKyc.photoHold"],
];

function DocumentRows({ form }: { form: IdentityForm }) {
  const { t } = useTranslation("card");
  const { colorScheme } = useColorMode();
  const [isHintShown, setIsHintShown] = useState(false);
  // Taking the year from the form gives all date pickers the same reference. For 2025, the issue
  // date can be from 1995 to 2025, and the expiry date from 2025 to 2055.
  const { kind, year, values, slots } = form;
  // Dezivu's types come from a loaded list, Tevau's from a fixed one, and their values differ: a
  // passport is "PASSPORT" for one and "2" for the other. A Dezivu type is only offered if it's
  // supported and has an entry in TEVAU_TYPE_OF. A type without a label shows its code.
  const types: Option[] =
    kind === "dezivu"
      ? form.types
          .filter(({ code, supported }) => supported && code in TEVAU_TYPE_OF)
          .map(({ code, label }) => ({ value: code, label: label ?? code }))
      : TEVAU_TYPES.map(({ value, label }) => ({ value, label: t(label) }));
  // The same text labels the icon and appears below the row when it's opened, so screen reader
  // users get it without opening anything.
  const hint = t("kyc.validityNoExpiry");
  return (
    <>
      <Row form={form} name="idType" label="card:kyc.idType">
        {(caption) => (
          <BrelSelectField
            title={caption}
            placeholder={t("kyc.idTypePlaceholder")}
            value={values.idType}
            options={types}
            onChange={(idType) => form.change({ idType })}
          />
        )}
      </Row>
      <TextRow form={form} name="idNumber" label="card:kyc.idNumber" autoCapitalize="characters" />
      {kind === "dezivu" && (
        <DateRow
          form={form}
          name="issueDate"
          label="card:dezivuKyc.issueDate"
          years={{ minYear: year - 30, maxYear: year }}
        />
      )}
      <DateRow
        form={form}
        name="expiryDate"
        label={kind === "screen" ? "card:kyc.validity" : "card:dezivuKyc.expiryDate"}
        years={{ minYear: year, maxYear: year + 30 }}
        accessory={
          <IconTouch
            aria-label={hint}
            aria-expanded={isHintShown}
            footprint={20}
            onPress={() => setIsHintShown(!isHintShown)}
          >
            <LineIcon name="info" size={18} color={colorScheme.text} />
          </IconTouch>
        }
      />
      {isHintShown && <Hint>{hint}</Hint>}
      {PHOTOS.map(
        ([slot, label]) =>
          slots[slot].isShown && (
            <PhotoField
              key={slot}
              ref={form.rowRef(slot)}
              label={t(label)}
              photo={form.photos[slot]}
              isWrong={form.isWrong(slot)}
              attempts={form.attempts}
              onChoose={(source) => void form.choosePhoto(slot, source)}
            />
          ),
      )}
    </>
  );
}
