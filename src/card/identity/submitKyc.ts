// Submits the form's data to the issuers.
import { wait } from "@/base/async/wait";
import type { KycImageFile } from "@/platform/photos/types";
import type { BrelDezivuCheck, BrelTevauCheck } from "../client/cardSchemas";
import { brelCreateCardholder, brelSubmitDezivuKyc, brelSubmitKyc } from "../client/cardCalls";
import { brelFailure } from "../client/cardClient";
import { withoutDialCode } from "../fields/phoneNumber";
import { TEVAU_PASSPORT, type IdentityValues } from "./identityForm";

/** If the issuer reports that it's busy, the next request must wait at least ten seconds. */
const BUSY_RETRY_DELAY_MS = 11_000;

export type KycSubmission = IdentityValues & {
  front: KycImageFile;
  back?: KycImageFile;
  hold?: KycImageFile;
  tevauType: string;
};

const isStatus = (error: unknown, status: number) => brelFailure(error).status === status;

/** If Tevau already has the documents, returns "pending" instead of throwing. */
export async function submitToTevau(
  submission: KycSubmission,
  withGender = true,
): Promise<BrelTevauCheck> {
  try {
    return await brelSubmitKyc({
      countryArea: submission.country.trim().toUpperCase(),
      firstNameEn: submission.firstName.trim(),
      lastNameEn: submission.lastName.trim(),
      birthday: submission.birthday,
      identityCardType: submission.tevauType,
      identityCard: submission.idNumber.trim(),
      identityCardValidityTime: submission.expiryDate,
      gender: withGender ? submission.gender : undefined,
      identityFront: submission.front,
      identityBack: submission.tevauType === TEVAU_PASSPORT ? undefined : submission.back,
    });
  } catch (error) {
    if (isStatus(error, 409)) return { kyc_status: "pending" };
    throw error;
  }
}

/** Creates the cardholder first if there is none, and retries once if the issuer is busy. */
export async function registerWithTevau(
  submission: KycSubmission,
  cardholderExists: boolean,
): Promise<BrelTevauCheck> {
  let exists = cardholderExists;
  const attempt = async () => {
    if (!exists) {
      await brelCreateCardholder().catch((error: unknown) => {
        if (!isStatus(error, 409)) throw error;
      });
      exists = true;
    }
    return submitToTevau(submission);
  };
  try {
    return await attempt();
  } catch (error) {
    if (!isStatus(error, 429)) throw error;
    await wait(BUSY_RETRY_DELAY_MS);
    return attempt();
  }
}

export async function submitToDezivu(
  submission: KycSubmission & { hold: KycImageFile },
): Promise<BrelDezivuCheck> {
  try {
    const { kyc_status, reason } = await brelSubmitDezivuKyc({
      areaCode: submission.areaCode,
      mobile: withoutDialCode(submission.mobile, submission.areaCode),
      firstName: submission.firstName.trim(),
      lastName: submission.lastName.trim(),
      birthday: submission.birthday,
      country: submission.country,
      town: submission.town,
      address: submission.address.trim(),
      postCode: submission.postCode.trim(),
      nationality: submission.nationality,
      gender: submission.gender,
      idType: submission.idType,
      idNumber: submission.idNumber.trim(),
      issueDate: submission.issueDate,
      expiryDate: submission.expiryDate,
      idFront: submission.front,
      idBack: submission.back,
      idHold: submission.hold,
      // Every field of the form must be sent.
    } satisfies IdentityValues & Record<string, unknown>);
    return { kyc_status: kyc_status || "submitting", reason };
  } catch (error) {
    if (isStatus(error, 409)) return { kyc_status: "wait_audit" };
    throw error;
  }
}
