import { useMutation } from "@tanstack/react-query";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useRef } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { systemAlert } from "@/platform/systemAlert";
import { useTransactionVerification } from "@/security/verify/useTransactionVerification";
import { useLocalConfirm } from "@/ui/confirm/useLocalConfirm";
import { isBrelApplication, type BrelCard } from "../client/cardSchemas";
import { brelFreezeCard, brelUnfreezeCard } from "../client/cardCalls";
import { brelCardBaseURL, brelFailure } from "../client/cardClient";
import { cardsKey, updateCachedCards } from "../client/cardList";
import { refreshBrel } from "../client/cardQueries";

/** Lets the confirmation dialog close before the passcode prompt opens. */
const VERIFY_DELAY_MS = 350;

/** Puts the card from the service's response into the cached list of cards. */
export const replaceCard = (email: string | undefined, card: BrelCard): Promise<void> =>
  updateCachedCards(cardsKey(email, brelCardBaseURL()), ({ entries, ...list }) => ({
    ...list,
    entries: entries.map((entry) =>
      !isBrelApplication(entry) && entry.id === card.id ? card : entry,
    ),
  }));

type Operation = { cardId: string; freeze: boolean };

/** Freezes and unfreezes a card, after a confirmation and the passcode. */
export function useBrelFreezeCard(email: string | undefined) {
  const { t } = useTranslation("card");
  const { confirm, confirmModal } = useLocalConfirm();
  const isAsking = useRef(false);
  const operation = useRef<Operation>(undefined);
  const verifying = useDelayedCall();

  const change = useMutation({
    mutationFn: ({ cardId, freeze }: Operation) =>
      (freeze ? brelFreezeCard : brelUnfreezeCard)(cardId),
    onSuccess: (card) => replaceCard(email, card),
    onError: (error, { freeze }) => {
      const { status, detail } = brelFailure(error);
      const isFrozenBySupport = !freeze && status === 422;
      const defaultText = t(freeze ? "freeze.errFreeze" : "freeze.errUnfreeze");
      systemAlert.show({
        title: t("common:failed"),
        message: isFrozenBySupport ? t("freeze.bySupport") : detail || defaultText,
      });
    },
    onSettled: () => void refreshBrel("cards"),
  });
  const { requestVerification, verificationModal } = useTransactionVerification(
    () => operation.current && change.mutate(operation.current),
    { alwaysRequire: true },
  );

  const request = async ({ id }: BrelCard, freeze: boolean) => {
    if (isAsking.current || change.isPending) return;
    isAsking.current = true;
    const isSure = await confirm({
      title: t(freeze ? "freeze.confirmTitle" : "freeze.unfreezeTitle"),
      message: t(freeze ? "freeze.confirmBody" : "freeze.unfreezeBody"),
      cancelText: t("common:cancel"),
      confirmText: t(freeze ? "freeze.confirmCta" : "freeze.unfreezeCta"),
      destructive: freeze,
    });
    isAsking.current = false;
    if (!isSure) return;
    operation.current = { cardId: id, freeze };
    verifying.start(requestVerification, VERIFY_DELAY_MS);
  };

  return {
    requestFreeze: (card: BrelCard) => void request(card, true),
    requestUnfreeze: (card: BrelCard) => void request(card, false),
    pending: change.isPending,
    /** The confirmation dialog and the passcode prompt, for the screen to render. */
    verificationModal: (
      <>
        {confirmModal}
        {verificationModal}
      </>
    ),
  };
}
