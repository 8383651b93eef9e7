/*
 * Renders the fields of a transfer in one section per party, below notes about refused prefills
 * and unsupported required fields. The caller owns the form state in sendForm and receives edits
 * through onChange. Rows that follow from the corridor or the quote are passed on as read-only. A
 * party without rows gets no section, except a sender whose details are missing.
 */
import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import type {
  BrelRemitCorridorRecord,
  BrelRemitQuoteRecord,
  BrelRemitSendFormRecord,
} from "../../client/remitCalls";
import { Section } from "../../components/Section";
import { BrelRemitFieldGroup } from "../form/BrelRemitFieldGroup";
import { REMIT_PARTIES, remitFieldTitle, unsupportedRequiredFields } from "../form/remitFields";
import { FileBlocked } from "../form/TemplateForm";
import { BrelRemitBanner } from "../components/BrelRemitBanner";
import { prefillNotes, readOnlySendRows, sendFormRows } from "./sendFormFields";
import type { SendForm } from "./useSendForm";

/**
 * Indexed with the entries of REMIT_PARTIES, so a party added there needs a title here.
 */
const TITLES = {
  sender: "field.party.sender",
  receiver: "field.party.receiver",
  common: "field.party.common",
} as const;

type Props = {
  corridor: BrelRemitCorridorRecord;
  answer: BrelRemitSendFormRecord;
  sendForm: SendForm;
  quote: BrelRemitQuoteRecord | undefined;
  /** Must be a stable function, so that a key press doesn't render all fields. */
  onChange: (name: string, value: string) => void;
};

/** The fields that the service defines for a transfer. */
export function SendFormCards({ corridor, answer, sendForm, quote, onChange }: Props) {
  const { t } = useTranslation("remit");
  const { items, fields, template } = sendForm;
  // Computed once from all items and handed to every section. Without a quote, the transferAmount
  // row is still read-only but has no text yet.
  const readOnly = readOnlySendRows(items, corridor, quote);
  return (
    <>
      <PrefillNotes answer={answer} />
      <FileBlocked count={unsupportedRequiredFields(fields).length} />
      {REMIT_PARTIES.map((party) => {
        const rows = sendFormRows(items, party);
        // Only an explicit false counts, so an answer without the flag shows no warning.
        const lacksSender = party === "sender" && answer.sender_profile_set === false;
        // The sender's section must appear even without rows, since it holds the warning and the
        // button to the details.
        return (
          (rows.length > 0 || lacksSender) && (
            <Section key={party} title={t(TITLES[party])}>
              {lacksSender && <NoSender />}
              <BrelRemitFieldGroup
                form={template.form}
                registerField={template.registerField}
                fields={rows}
                readOnly={readOnly}
                corridor={corridor}
                onChange={onChange}
              />
            </Section>
          )
        );
      })}
    </>
  );
}

function PrefillNotes({ answer }: Pick<Props, "answer">) {
  const { t, language } = useTranslation("remit");
  const notes = prefillNotes(answer);
  if (notes.length === 0) return null;
  // Each refused field becomes its title with the note in parentheses, and all of them share one
  // banner, as in "Title A (note); Title B (note)".
  const list = notes.map((field) => `${remitFieldTitle(field, language)} (${field.prefill_note})`);
  const text = t("send.prefillRefused", { count: notes.length });
  return <BrelRemitBanner tone="warning">{`${text} ${list.join("; ")}`}</BrelRemitBanner>;
}

/**
 * The button opens the screen for the sender's details. A save there refreshes the send form,
 * which carries the flag that makes this warning appear.
 */
function NoSender() {
  const { t } = useTranslation("remit");
  const navigation = useNavigation();
  return (
    <>
      <BrelRemitBanner tone="warning">{t("send.noSenderProfile")}</BrelRemitBanner>
      <OutlinedButton onPress={() => navigation.navigate("brelRemitSender")}>
        {t("home.senderDetails")}
      </OutlinedButton>
    </>
  );
}
