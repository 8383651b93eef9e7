import { useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { queryClient } from "@/base/query/queryClient";
import { useTranslation } from "@/i18n/useTranslation";
import type { PhotoSource } from "@/platform/photos/types";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { Text } from "@/ui/text/Text";
import {
  brelRemitAnswerRFI,
  brelRemitUploadRFIFile,
  type BrelRemitPayoutRecord,
  type BrelRemitRfiRecord,
} from "../../client/remitCalls";
import { ChoiceSheet } from "../../fields/ChoiceSheet";
import { pickKycImage } from "../../identity/pickKycImage";
import { Hint, Section } from "../../components/Section";
import { refreshRemit, useRemitQueryScope } from "../access/remitQueries";
import { BrelRemitFieldInput } from "../form/BrelRemitFieldInput";
import { remitFieldTitle, type RemitValues } from "../form/remitFields";
import {
  remitBanner,
  remitBannerText,
  remitErrorText,
  remitFailureText,
  serverFieldErrors,
  type RemitErrors,
  type RemitMessage,
} from "../form/remitMessage";
import { BrelRemitBanner } from "../components/BrelRemitBanner";
import { isFileRFI, openRFIs, rfiAnswer, rfiField, rfiStatusKey, validateRFIAnswer } from "./rfis";

/** 2 MB */
const MAX_FILE_BYTES = 2_097_152;

/** Lets the user answer compliance's questions about a payout. */
export function BrelRemitRFIPanel({ payout }: { payout: BrelRemitPayoutRecord }) {
  const { t } = useTranslation("remit");
  const answering = useAnswers(payout);
  const { open, hasAnswered, panelError, banner, isSending, uploading } = answering;
  const [target, setTarget] = useState<string>();
  return (
    <Section title={t("rfi.title")}>
      {open.length > 0 && <Text variant="body">{t("rfi.body")}</Text>}
      {hasAnswered && open.length === 0 && (
        <BrelRemitBanner tone="info">{t("rfi.answered")}</BrelRemitBanner>
      )}
      {payout.rfi_infos?.map((request) => (
        <Request
          key={request.rfi_id}
          request={request}
          answering={answering}
          onChooseDocument={() => setTarget(request.rfi_id)}
        />
      ))}
      {open.length > 0 && (
        <>
          {panelError && <BrelRemitBanner>{panelError}</BrelRemitBanner>}
          {banner && <BrelRemitBanner>{remitBannerText(t, banner)}</BrelRemitBanner>}
          <Button
            loading={isSending}
            disabled={uploading.length > 0}
            onPress={() => void answering.answerAll()}
          >
            {t("rfi.answer", { count: open.length })}
          </Button>
        </>
      )}
      <ChoiceSheet
        visible={target !== undefined}
        title={t("rfi.sourceTitle")}
        value=""
        options={[
          { value: "camera", label: t("card:kyc.photoCamera") },
          { value: "library", label: t("card:kyc.photoLibrary") },
        ]}
        onChoose={(source) =>
          target && void answering.chooseDocument(target, source as PhotoSource)
        }
        onClose={() => setTarget(undefined)}
      />
    </Section>
  );
}

const PARTIES = { sender: "rfi.party.sender", receiver: "rfi.party.receiver" } as const;

type RequestProps = {
  request: BrelRemitRfiRecord;
  answering: ReturnType<typeof useAnswers>;
  onChooseDocument: () => void;
};

function Request({ request, answering, onChooseDocument }: RequestProps) {
  const { t, language } = useTranslation("remit");
  const { colorScheme } = useColorMode();
  const { rfi_id: id, field, reason, customer_type: given = "" } = request;
  const title = field ? remitFieldTitle(field, language) : id;
  const party = PARTIES[given.trim().toLowerCase() as keyof typeof PARTIES];
  const status = rfiStatusKey(request);
  const line = [title, party ? t(party) : given, status ? t(status) : (request.status ?? "")];
  const isOpen = answering.open.includes(request);
  const answer = answering.answers[id] ?? "";
  const error = answering.errors[id];
  return (
    <View style={{ gap: 8 }}>
      <Text style={[styles.reason, { color: colorScheme.lightestGray }]}>{reason || title}</Text>
      <Hint>{line.join(" · ")}</Hint>
      {isOpen &&
        (isFileRFI(request) ? (
          <>
            <Button
              color="darker"
              loading={answering.uploading.includes(id)}
              onPress={onChooseDocument}
            >
              {t(answer ? "rfi.documentAttached" : "rfi.chooseDocument")}
            </Button>
            <Hint>{t("rfi.photoHint")}</Hint>
            {error && <FieldMessage>{remitErrorText(t, error)}</FieldMessage>}
          </>
        ) : (
          <BrelRemitFieldInput
            field={rfiField(request)}
            value={answer}
            error={error}
            onChange={(text) => answering.setAnswer(id, text)}
          />
        ))}
    </View>
  );
}

const without = <T extends object>(members: T, name: string) =>
  ({ ...members, [name]: undefined }) as T;

/** The user's answers, which are kept while the payout is refetched. */
function useAnswers(payout: BrelRemitPayoutRecord) {
  const { t, language } = useTranslation("remit");
  const { key } = useRemitQueryScope();
  const [answers, setAnswers] = useState<RemitValues>({});
  const [errors, setErrors] = useState<RemitErrors>({});
  const [banner, setBanner] = useState<RemitMessage>();
  const [panelError, setPanelError] = useState<string>();
  const [uploading, setUploading] = useState<readonly string[]>([]);
  const [isSending, setIsSending] = useState(false);
  const isInProgress = useRef(false);
  const [hasAnswered, setHasAnswered] = useState(false);
  const open = openRFIs(payout);

  const setAnswer = (id: string, answer: string) => {
    setAnswers((others) => ({ ...others, [id]: answer }));
    setErrors((others) => without(others, id));
  };

  const chooseDocument = async (id: string, source: PhotoSource) => {
    setPanelError(undefined);
    const { image, errorKey, errorParams } = await pickKycImage(source, MAX_FILE_BYTES);
    if (errorKey) setPanelError(t(errorKey, errorParams));
    if (!image) return;
    setUploading((others) => [...others, id]);
    try {
      setAnswer(id, (await brelRemitUploadRFIFile(payout.id, image)).file_id);
    } catch (error) {
      setPanelError(`${t("rfi.errUpload")} ${remitFailureText(t, error)}`);
    } finally {
      setUploading((others) => others.filter((other) => other !== id));
    }
  };

  const answerAll = async () => {
    setBanner(undefined);
    setPanelError(undefined);
    const found = open.flatMap((request) => {
      const error = validateRFIAnswer(request, answers[request.rfi_id] ?? "", language);
      return error ? [[request.rfi_id, error]] : [];
    });
    setErrors(Object.fromEntries(found) as RemitErrors);
    if (found.length > 0 || isInProgress.current) return;
    isInProgress.current = true;
    setIsSending(true);
    setHasAnswered(true);
    try {
      const items = open.map((request) => ({
        rfi_id: request.rfi_id,
        value: rfiAnswer(request, answers[request.rfi_id]),
      }));
      const answered = await brelRemitAnswerRFI(payout.id, items);
      setAnswers({});
      queryClient.setQueryData(key("payout", answered.id), answered);
      void refreshRemit("payouts");
      void refreshRemit("intent");
    } catch (error) {
      setErrors(serverFieldErrors(error));
      setBanner(remitBanner(error));
      // The answers may have arrived even though the request failed.
      void refreshRemit("payout", payout.id);
    } finally {
      isInProgress.current = false;
      setIsSending(false);
    }
  };
  return {
    open,
    answers,
    errors,
    banner,
    panelError,
    uploading,
    isSending,
    hasAnswered,
    setAnswer,
    chooseDocument,
    answerAll,
  };
}

const styles = StyleSheet.create({
  reason: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
});
