// Dezivu doesn't accept users from all countries. Those it doesn't accept can ask to be notified when that changes.
import { useMutation } from "@tanstack/react-query";
import { useNavigation } from "@react-navigation/native";
import { queryClient } from "@/base/query/queryClient";
import {
  brelDezivuKycBlockedCountries,
  brelDezivuKycWaitlist,
  brelJoinDezivuKycWaitlist,
} from "../client/cardCalls";
import {
  brelCardBaseURL,
  brelCardSession,
  useBrelCardBaseURL,
  useBrelCardSession,
} from "../client/cardClient";
import { BREL_CARD, useBrelQuery } from "../client/cardQueries";

/** Country codes. Either can be empty. */
export type KycChoice = { residence: string; nationality: string };

const waitlistKey = (email: string | undefined, baseUrl: string) =>
  ["kycWaitlist", email, baseUrl] as const;

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

export function useBrelKycRestrictionLists(enabled: boolean) {
  const email = useBrelCardSession()?.email;
  const baseUrl = useBrelCardBaseURL();
  const blocked = useBrelQuery({
    key: ["kycBlockedCountries", email, baseUrl],
    read: brelDezivuKycBlockedCountries,
    enabled,
    retry: false,
  });
  const waitlist = useBrelQuery({
    key: waitlistKey(email, baseUrl),
    read: brelDezivuKycWaitlist,
    enabled,
    retry: false,
  });
  const isBlocked = (codes: readonly string[] = [], code: string) =>
    enabled && code !== "" && codes.some((blockedCode) => isSame(blockedCode, code));
  return {
    checking: blocked.isLoading,
    isResidenceRestricted: (code: string) => isBlocked(blocked.data?.residence, code),
    isNationalityRestricted: (code: string) => isBlocked(blocked.data?.nationality, code),
    isCovered: ({ residence, nationality }: KycChoice) =>
      !!waitlist.data &&
      isSame(waitlist.data.residence, residence) &&
      isSame(waitlist.data.nationality, nationality),
  };
}

export const useBrelJoinKycWaitlist = () =>
  useMutation({
    mutationFn: brelJoinDezivuKycWaitlist,
    onSuccess: (entry) => {
      const key = waitlistKey(brelCardSession()?.email, brelCardBaseURL());
      queryClient.setQueryData([BREL_CARD, ...key], entry);
    },
  });

export function useBrelKycRestriction(enabled: boolean, choice: KycChoice) {
  const navigation = useNavigation();
  const lists = useBrelKycRestrictionLists(enabled);
  const { residence, nationality } = choice;
  const residenceRestricted = lists.isResidenceRestricted(residence);
  const nationalityRestricted = lists.isNationalityRestricted(nationality);
  const restricted =
    residence !== "" && nationality !== "" && (residenceRestricted || nationalityRestricted);
  return {
    checking: lists.checking,
    residenceRestricted,
    nationalityRestricted,
    restricted,
    joined: restricted && lists.isCovered(choice),
    openNotifyList: () => navigation.navigate("brelKycWaitlist", choice),
  };
}
