import { useSyncExternalStore } from "react";
import { useApplyIntents } from "../apply/useApplyIntents";
import {
  BREL_KYC_MODE_SELF,
  BREL_PROVIDER_DEZIVU,
  isBrelApplication,
  type BrelCard,
  type BrelCardApplication,
  type BrelIssuer,
} from "../client/cardSchemas";
import { brelGetTopupSettings, brelMe } from "../client/cardCalls";
import { useBrelCardBaseURL, useBrelCardSession } from "../client/cardClient";
import { cardsKey, fetchCards } from "../client/cardList";
import { CARD_FAST_POLL_MS, CARD_POLL_MS, isSignedOut, useBrelQuery } from "../client/cardQueries";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { useCardholder, useDezivuCheck } from "../identity/identityQueries";
import { isFirstTimeKyc, mainKycApproved, normalizeKycStatus } from "../identity/kycStatus";

/** Until the store has loaded, it's unknown who is signed in. */
export function useHasCardStoreLoaded(): boolean {
  const { onStatus, hasLoaded } = useBrelCardStore.persist;
  return useSyncExternalStore(onStatus, hasLoaded);
}

/** The user's account at the card service: their issuer, the status of their identity checks, and their cards. */
export function useCardAccount(isFocused: boolean) {
  const email = useBrelCardSession()?.email;
  const baseUrl = useBrelCardBaseURL();
  const isActive = isFocused;
  const credentialed = email !== undefined;
  const me = useBrelQuery({
    key: ["me", email, baseUrl],
    read: brelMe,
    enabled: credentialed,
    isActive,
  });
  const account = me.data;
  const hasAccount = account !== undefined;
  const issuer: BrelIssuer = account?.card_provider === BREL_PROVIDER_DEZIVU ? "dezivu" : "tevau";
  const isKycInApp = (account?.kyc_mode ?? BREL_KYC_MODE_SELF) === BREL_KYC_MODE_SELF;

  const cardholder = useCardholder({ enabled: hasAccount, isActive });
  const dezivu = useDezivuCheck({ enabled: hasAccount, isActive });
  const needsSignIn =
    !credentialed || [me, cardholder, dezivu].some(({ error }) => isSignedOut(error));
  const needsCardholder =
    !needsSignIn && issuer === "tevau" && !isKycInApp && cardholder.data?.exists === false;

  const { kyc_status: tevauGiven, kyc_reason: tevauReason } = cardholder.data?.cardholder ?? {};
  const tevauStatus = normalizeKycStatus(tevauGiven);
  const dezivuStatus = normalizeKycStatus(dezivu.data ? dezivu.data.kyc_status : "not_submitted");
  const isChecked = !isKycInApp || mainKycApproved(issuer, tevauStatus, dezivuStatus);

  // Only reads the cache. `useApplication` loads the intents.
  const requests = useApplyIntents({ enabled: false, isActive: false });
  const awaitsDeposit = requests.data?.some((request) => !request.deposit_detected);
  const canFetch = !needsSignIn && !needsCardholder && hasAccount;
  const cards = useBrelQuery({
    key: cardsKey(email, baseUrl),
    read: fetchCards,
    enabled: canFetch,
    isActive,
    pollInterval: (list) => {
      const isInProgress =
        list?.lacks !== undefined ||
        list?.entries.some((entry) => isBrelApplication(entry) || entry.status !== "ACTIVE");
      return isInProgress || awaitsDeposit ? CARD_FAST_POLL_MS : CARD_POLL_MS;
    },
  });
  const settings = useBrelQuery({
    key: ["topupSettings", email, baseUrl],
    read: brelGetTopupSettings,
    enabled: canFetch,
    isActive,
  });

  const entries = cards.data?.entries ?? [];
  const most = settings.data?.max_visa_cards_per_user ?? -1;
  const setupKey = `${email ?? ""}|${baseUrl}`;
  const isSetupAcked = useBrelCardStore((state) => state.dezivuSetupAcked[setupKey] === true);
  const main = issuer === "dezivu" ? dezivu : cardholder;
  const other = issuer === "dezivu" ? cardholder : dezivu;
  return {
    email,
    credentialed,
    needsSignIn,
    me,
    issuer,
    isKycInApp,
    /** The identity check at the issuer of the user's next card, and the one at the other issuer. */
    main,
    other,
    cardholder,
    needsCardholder,
    isSetupDue:
      issuer === "dezivu" &&
      isKycInApp &&
      dezivu.data !== undefined &&
      dezivuStatus === "not_submitted" &&
      !isSetupAcked &&
      entries.length === 0 &&
      cards.data !== undefined,
    ackSetup: () => useBrelCardStore.getState().ackDezivuSetup(setupKey),
    isChecked,
    /** If true, the user can submit the same documents to both issuers at once. */
    isFirstTime: other.data !== undefined && isFirstTimeKyc(tevauStatus, tevauReason, dezivuStatus),
    cards,
    settings,
    entries,
    issued: entries.filter((entry): entry is BrelCard => !isBrelApplication(entry)),
    applications: entries.filter((entry): entry is BrelCardApplication => isBrelApplication(entry)),
    canApply: most === -1 || entries.filter(({ provider }) => provider === issuer).length < most,
  };
}

export type CardAccount = ReturnType<typeof useCardAccount>;
