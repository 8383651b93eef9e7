// How a form's data go to the issuers.
import { wait } from "@/base/async/wait";
import type { KycImageFile } from "@/platform/photos/types";
import type { BrelDezivuCheck, BrelTevauCheck } from "../client/answers";
import { brelCreateCardholder, brelSubmitDezivuKyc, brelSubmitKyc } from "../client/cardCalls";
import { brelFailure } from "../client/cardClient";
import { TEVAU_PASSPORT, type IdentityValues } from "./identityForm";

/** A busy issuer wants ten seconds of peace. */
const BUSY_MS = 11_000;

export type Papers = IdentityValues & {
  front: KycImageFile;
  back?: KycImageFile;
  hold?: KycImageFile;
  tevauType: string;
};

const isStatus = (failure: unknown, status: number) => brelFailure(failure).status === status;

/** Papers that the issuer holds already are under review. */
export async function submitToTevau(papers: Papers, withGender = true): Promise<BrelTevauCheck> {
  try {
    return await brelSubmitKyc({
      countryArea: papers.country.trim().toUpperCase(),
      firstNameEn: papers.firstName.trim(),
      lastNameEn: papers.lastName.trim(),
      birthday: papers.birthday,
      identityCardType: papers.tevauType,
      identityCard: papers.idNumber.trim(),
      identityCardValidityTime: papers.expiryDate,
      gender: withGender ? papers.gender : undefined,
      identityFront: papers.front,
      identityBack: papers.tevauType === TEVAU_PASSPORT ? undefined : papers.back,
    });
  } catch (failure) {
    if (isStatus(failure, 409)) return { kyc_status: "pending" };
    throw failure;
  }
}

/** Makes the cardholder first where there is none, and tries once more when the issuer is busy. */
export async function registerWithTevau(
  papers: Papers,
  cardholderExists: boolean,
): Promise<BrelTevauCheck> {
  let exists = cardholderExists;
  const step = async () => {
    if (!exists) {
      await brelCreateCardholder().catch((failure: unknown) => {
        if (!isStatus(failure, 409)) throw failure;
      });
      exists = true;
    }
    return submitToTevau(papers);
  };
  try {
    return await step();
  } catch (failure) {
    if (!isStatus(failure, 429)) throw failure;
    await wait(BUSY_MS);
    return step();
  }
}

export async function submitToDezivu(
  papers: Papers & { hold: KycImageFile },
): Promise<BrelDezivuCheck> {
  try {
    const { kyc_status, reason } = await brelSubmitDezivuKyc({
      areaCode: papers.areaCode,
      mobile: papers.mobile.trim(),
      firstName: papers.firstName.trim(),
      lastName: papers.lastName.trim(),
      birthday: papers.birthday,
      country: papers.country,
      town: papers.town,
      address: papers.address.trim(),
      postCode: papers.postCode.trim(),
      nationality: papers.nationality,
      gender: papers.gender,
      idType: papers.idType,
      idNumber: papers.idNumber.trim(),
      issueDate: papers.issueDate,
      expiryDate: papers.expiryDate,
      idFront: papers.front,
      idBack: papers.back,
      idHold: papers.hold,
    });
    return { kyc_status: kyc_status || "submitting", reason };
  } catch (failure) {
    if (isStatus(failure, 409)) return { kyc_status: "wait_audit" };
    throw failure;
  }
}
