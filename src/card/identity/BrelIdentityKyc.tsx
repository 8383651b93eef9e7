/*
 * Collects the documents for one or both issuers in a single form with two stages. First the user
 * picks a country, and for Dezivu a nationality, and confirms them; if the region is restricted, a
 * button for the notification list replaces the one for continuing. Then the selectors are locked
 * and the remaining rows appear. On submit, the same papers go to each issuer that needs them, the
 * main one first, and each answer is reported through its own callback.
 */
import { useState, type RefObject } from "react";
import type { ScrollView } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { Text } from "@/ui/text/Text";
import type { BrelDezivuCheck, BrelIssuer, BrelTevauCheck } from "../client/cardSchemas";
import { brelDezivuRegions } from "../client/cardCalls";
import { useBrelQuery } from "../client/cardQueries";
import { BrelSearchSelectField } from "../fields/BrelSelectFields";
import { Hint, Section } from "../components/Section";
import { IdentityRows, Row } from "./IdentityRows";
import { submitMainFirst } from "./kycStatus";
import { registerWithTevau, submitToDezivu } from "./submitKyc";
import { useBrelKycRestriction } from "./useBrelKycRestriction";
import { LIST_QUERY_OPTIONS, useIdentityForm } from "./useIdentityForm";

type Props = {
  /** Which issuers need documents. */
  needsTevau: boolean;
  needsDezivu: boolean;
  /** The issuer that gets the documents first. Errors from the other one are ignored. */
  mainProvider: BrelIssuer;
  /**
   * Passed on to registerWithTevau together with the papers. BrelIdentityFlow sends false as long
   * as it has no cardholder data.
   */
  cardholderExists: boolean;
  /**
   * The form itself doesn't read the two flags and the two reasons. They're gathered in
   * `rejection` and handed to RejectionNotice as they are.
   */
  tevauRejected: boolean;
  dezivuRejected: boolean;
  tevauReason?: string;
  dezivuReason?: string;
  /**
   * Called only after the issuer's request has succeeded. One submission can trigger both
   * callbacks.
   */
  onTevauResult: (answer: BrelTevauCheck) => void;
  onDezivuResult: (answer: BrelDezivuCheck) => void;
  scrollRef?: RefObject<ScrollView | null>;
};

/** One form for everything that the issuers still need. */
export function BrelIdentityKyc({
  needsTevau,
  needsDezivu,
  mainProvider,
  cardholderExists,
  scrollRef,
  onTevauResult,
  onDezivuResult,
  ...rejection
}: Props) {
  const { t } = useTranslation("card");
  const { colorScheme } = useColorMode();
  // Locks the selectors and reveals the remaining rows. It's reset during rendering, not in an
  // effect, so React renders again before the rows appear with an incomplete region. The reset
  // makes its own condition false, so it doesn't loop.
  const [isRegionConfirmed, setIsRegionConfirmed] = useState(false);
  // If both issuers need documents, the Dezivu variant is used, because it asks for more fields.
  // forBoth tells the form that Tevau gets the papers too, which can make more photos necessary,
  // such as the back of a license.
  const form = useIdentityForm({
    kind: needsDezivu ? "dezivu" : "tevau",
    forBoth: needsDezivu && needsTevau,
    scrollRef,
    // An undefined step stands for an issuer that needs nothing. If the main step throws, the
    // other one isn't started, and the error reaches the form.
    submit: (papers, back) => {
      const { hold } = papers;
      return submitMainFirst(mainProvider, {
        tevau: needsTevau
          ? async () => onTevauResult(await registerWithTevau(papers, cardholderExists))
          : undefined,
        dezivu:
          needsDezivu && hold
            ? async () => onDezivuResult(await submitToDezivu({ ...papers, hold, back }))
            : undefined,
      });
    },
  });
  const regions = useBrelQuery({
    key: ["dezivuRegions"],
    read: brelDezivuRegions,
    ...LIST_QUERY_OPTIONS,
  });
  // The code is part of the label, so that an entry without a name can still be recognized.
  // "Germany" with the code "DE" becomes "Germany (DE)".
  const options = (regions.data ?? []).map(({ code, name }) => ({
    value: code,
    label: `${name ?? ""} (${code})`,
  }));

  // Changing the country below also empties the town, because cities are loaded per country and
  // the old code may not exist in the new list.
  const { country, nationality } = form.values;
  // Only Dezivu asks for a nationality. With the country "DE" and no nationality, the region is
  // complete for Tevau alone, but not for Dezivu.
  const isRegionComplete = country !== "" && (!needsDezivu || nationality !== "");
  // Dezivu may turn out to need documents after the user has confirmed the country. Then the form also asks for a
  // nationality, and the user has to confirm both, so that the nationality is checked, too.
  if (isRegionConfirmed && !isRegionComplete) setIsRegionConfirmed(false);
  // Restrictions only matter if Dezivu is the main issuer or the only one that needs documents. If
  // Tevau is the main one and needs them too, a region that Dezivu restricts must not stop the
  // user.
  const restriction = useBrelKycRestriction(
    needsDezivu && (mainProvider === "dezivu" || !needsTevau),
    { residence: country, nationality },
  );
  // The form hears about the attempt even if something is missing. In that case, the selectors
  // stay editable and the rows stay hidden.
  const confirmRegion = () => {
    form.recordAttempt(isRegionComplete);
    setIsRegionConfirmed(isRegionComplete);
  };
  const warning = { color: colorScheme.warningText };

  return (
    <Section title={t("kyc.title")}>
      <Text variant="body">{t("identityKyc.body")}</Text>
      <RejectionNotice {...rejection} />
      <Row form={form} name="country" label="card:kyc.country">
        {(caption) => (
          <BrelSearchSelectField
            title={caption}
            placeholder={t("kyc.countryPlaceholder")}
            readOnly={isRegionConfirmed}
            value={country}
            options={options}
            onChange={(code) => form.change({ country: code, town: "" })}
          />
        )}
      </Row>
      {restriction.residenceRestricted && (
        <Text variant="caption" style={warning}>
          {t("dezivuKyc.restrictedCountry")}
        </Text>
      )}
      {needsDezivu && (
        <Row form={form} name="nationality" label="card:dezivuKyc.nationality">
          {(caption) => (
            <BrelSearchSelectField
              title={caption}
              placeholder={t("kyc.countryPlaceholder")}
              readOnly={isRegionConfirmed}
              value={nationality}
              options={options}
              onChange={(code) => form.change({ nationality: code })}
            />
          )}
        </Row>
      )}
      {restriction.nationalityRestricted && (
        <Text variant="caption" style={warning}>
          {t("dezivuKyc.restrictedNationality")}
        </Text>
      )}
      {restriction.joined && <Hint>{t("dezivuKyc.waitlistJoined")}</Hint>}
      {isRegionConfirmed ? (
        <IdentityRows form={form} />
      ) : restriction.restricted ? (
        <Button disabled={restriction.joined} onPress={restriction.openNotifyList}>
          {t(
            restriction.joined ? "dezivuKyc.waitlistJoinedTitle" : "dezivuKyc.restrictedAddToList",
          )}
        </Button>
      ) : (
        <Button loading={restriction.checking} onPress={confirmRegion}>
          {t("common:continue")}
        </Button>
      )}
    </Section>
  );
}

type Rejection = Pick<Props, "tevauRejected" | "dezivuRejected" | "tevauReason" | "dezivuReason">;

function RejectionNotice({ tevauRejected, dezivuRejected, tevauReason, dezivuReason }: Rejection) {
  const { t } = useTranslation("card");
  if (!tevauRejected && !dezivuRejected) return null;
  // Drops missing and empty reasons. If both issuers rejected the user but only Tevau gave a
  // reason, that one is shown alone, and the general text isn't needed.
  const reasons = [dezivuReason, tevauReason].filter(Boolean);
  const reasonTexts = reasons.length > 0 ? reasons : [t("dezivuKyc.rejectedNoReason")];
  return (
    <>
      <BalanceNotice
        tone="error"
        message={[t("identityKyc.redoTitle"), ...reasonTexts].join("\n")}
      />
      <Hint>{t("identityKyc.redoBody")}</Hint>
    </>
  );
}
