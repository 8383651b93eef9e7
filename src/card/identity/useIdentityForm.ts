import { useEffect, useRef, useState, type RefObject } from "react";
import type { ScrollView, View } from "react-native";
import { refetchAfterError } from "@/base/query/refetchIntervals";
import { useTranslation } from "@/i18n/useTranslation";
import type { PhotoSource } from "@/platform/photos/types";
import { brelKycRequirements } from "../client/cardCalls";
import { withDetail } from "../client/cardClient";
import { useBrelQuery } from "../client/cardQueries";
import { scrollToRow } from "../components/scrollToRow";
import {
  idTypeFor,
  missingKeys,
  newIdentity,
  photoSlots,
  takenField,
  tevauTypeOf,
  type FieldProblem,
  type IdentityFormKind,
  type IdentityKey,
  type IdentityPhotos,
  type IdentityValues,
  type PhotoSlot,
} from "./identityForm";
import { DEFAULT_MAX_IMAGE_BYTES, pickKycImage } from "./pickKycImage";
import type { KycSubmission } from "./submitKyc";

/**
 * Query options for the lists that the user chooses from. They're refetched after an error, since the user can't
 * continue without them and has no button to reload them.
 */
export const LIST_QUERY_OPTIONS = { staleTime: 1_800_000, refetchInterval: refetchAfterError };
const DEZIVU_MAX_IMAGE_BYTES = 2_097_152;

type Options = {
  kind: IdentityFormKind;
  /** Whether both issuers get the documents. */
  forBoth?: boolean;
  scrollRef: RefObject<ScrollView | null> | undefined;
  /**
   * Submits the documents. Its errors are shown to the user. `back` is the photo of the document's back for Dezivu,
   * which doesn't always ask for one.
   */
  submit: (papers: KycSubmission, back: IdentityPhotos["back"]) => Promise<unknown>;
};

/** The form's input, and what still keeps it from being submitted. */
export function useIdentityForm({ kind, forBoth, scrollRef, submit }: Options) {
  const { t } = useTranslation("card");
  const [year] = useState(() => new Date().getFullYear());
  const [given, setValues] = useState<IdentityValues>(() => newIdentity(year));
  const [photos, setPhotos] = useState<IdentityPhotos>({});
  const [error, setError] = useState<string>();
  const [fieldProblem, setFieldProblem] = useState<FieldProblem>();
  /** How often the user has tried to continue while something was missing. */
  const [attempts, setAttempts] = useState(0);
  const [isSubmitting, setIsSubmitting] = useState(false);
  const rows = useRef(new Map<IdentityKey, View | null>());

  const requirements = useBrelQuery({
    key: ["kycRequirements"],
    read: brelKycRequirements,
    ...LIST_QUERY_OPTIONS,
    enabled: kind !== "screen",
  });
  const types = requirements.data?.document_types ?? [];
  const values = { ...given, idType: idTypeFor(kind, given.idType, types) };
  const type = types.find(({ code }) => code === values.idType);
  const slots = photoSlots(kind, values.idType, type, forBoth);
  const missing = missingKeys(kind, values, photos, slots);

  const scrollTo = (key: IdentityKey) =>
    scrollToRow(scrollRef?.current ?? null, rows.current.get(key));

  // The message is at the end of the form, so users who have just chosen a photo wouldn't see it.
  const errorRow = useRef<View>(null);
  useEffect(() => {
    if (error) scrollToRow(scrollRef?.current ?? null, errorRow.current);
  }, [error, scrollRef]);

  const recordAttempt = (isComplete: boolean) =>
    setAttempts((count) => (isComplete ? 0 : count + 1));

  const change = (changed: Partial<IdentityValues>) => {
    setValues((all) => ({ ...all, ...changed }));
    if (fieldProblem && fieldProblem.field in changed) setFieldProblem(undefined);
  };

  const choosePhoto = async (slot: PhotoSlot, source: PhotoSource) => {
    setError(undefined);
    const most = requirements.data?.maximum_file_size_bytes ?? DEZIVU_MAX_IMAGE_BYTES;
    const cap =
      kind === "dezivu" ? Math.min(most, DEZIVU_MAX_IMAGE_BYTES) : DEFAULT_MAX_IMAGE_BYTES;
    const { image, errorKey, errorParams } = await pickKycImage(source, cap);
    if (errorKey) setError(t(errorKey, errorParams));
    if (image) setPhotos((all) => ({ ...all, [slot]: image }));
  };

  const handleSubmit = async () => {
    if (isSubmitting) return;
    const tevauType = tevauTypeOf(kind, values.idType);
    const { front } = photos;
    if (missing.length > 0 || !front || !tevauType) {
      recordAttempt(false);
      scrollTo(missing[0] ?? (front ? "idType" : "front"));
      return;
    }
    setIsSubmitting(true);
    setError(undefined);
    setFieldProblem(undefined);
    try {
      const submission = { ...values, ...photos, front, tevauType };
      const { back } = photoSlots(kind, values.idType, type);
      await submit(submission, back.isShown ? photos.back : undefined);
    } catch (failure) {
      const taken = kind === "screen" ? undefined : takenField(failure);
      if (taken) {
        setFieldProblem(taken);
        scrollTo(taken.field);
      } else {
        setError(withDetail(t("kyc.errGeneric"), failure));
      }
    }
    setIsSubmitting(false);
  };

  return {
    kind,
    year,
    values,
    photos,
    slots,
    types,
    error,
    errorRow,
    fieldProblem,
    attempts,
    recordAttempt,
    isSubmitting,
    change,
    choosePhoto,
    handleSubmit: () => void handleSubmit(),
    rowRef: (key: IdentityKey) => (row: View | null) => void rows.current.set(key, row),
    isWrong: (key: IdentityKey) =>
      (attempts > 0 && missing.includes(key)) || fieldProblem?.field === key,
  };
}

export type IdentityForm = ReturnType<typeof useIdentityForm>;
