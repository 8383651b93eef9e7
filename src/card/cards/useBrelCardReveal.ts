import { useEffect, useRef, useState } from "react";
import { openBrowserGated } from "@/base/browser/openBrowserGated";
import type { BrelSecureDetails } from "../client/cardSchemas";
import { brelCardSecureDetails } from "../client/cardCalls";
import { brelFailure } from "../client/cardClient";

/**
 * The visible card's number and CVC, kept only in memory and only while `CardPages` is mounted. If the user swipes to
 * another card while these are loading, that card doesn't show them.
 */
export function useBrelCardReveal(cardId: string | undefined) {
  const [known, setKnown] = useState<Partial<Record<string, BrelSecureDetails>>>({});
  const [shown, setShown] = useState<{
    of: string | undefined;
    isRevealed: boolean;
    error?: string;
  }>({ of: cardId, isRevealed: false });
  const [isLoading, setIsLoading] = useState(false);
  /** The issuer's page for a card, if the browser has blocked it. It opens on the next press. */
  const [blockedPage, setBlockedPage] = useState<{ of: string; url: string }>();
  if (shown.of !== cardId) setShown({ of: cardId, isRevealed: false });

  const inView = useRef(cardId);
  useEffect(() => {
    inView.current = cardId;
    return () => {
      inView.current = undefined;
    };
  }, [cardId]);

  const details = cardId === undefined ? undefined : known[cardId];
  const showOn = (id: string, next: { isRevealed: boolean; error?: string }) =>
    setShown((now) => (now.of === id ? { of: id, ...next } : now));

  const reveal = async () => {
    if (!cardId || isLoading) return;
    if (details) return showOn(cardId, { isRevealed: true });
    setIsLoading(true);
    showOn(cardId, { isRevealed: false });
    const ready = blockedPage?.of === cardId ? blockedPage.url : undefined;
    setBlockedPage(undefined);
    try {
      // Browsers open a window only right after a press, so don't wait for anything in between.
      const answer = ready ? { access_url: ready } : await brelCardSecureDetails(cardId);
      const url = answer.access_url;
      if (url) {
        if (inView.current !== cardId || (await openBrowserGated(url, !!ready))) return;
        setBlockedPage({ of: cardId, url });
      } else if (answer.card_number) {
        setKnown((all) => ({ ...all, [cardId]: answer }));
        showOn(cardId, { isRevealed: true });
      } else {
        showOn(cardId, { isRevealed: false, error: "no card details returned" });
      }
    } catch (error) {
      showOn(cardId, { isRevealed: false, error: brelFailure(error).detail });
    } finally {
      setIsLoading(false);
    }
  };

  return {
    details,
    revealed: shown.isRevealed && details !== undefined,
    /** Whether any card's details are loading. Until that's done, no others can be requested. */
    loading: isLoading,
    error: shown.error,
    /** The next `reveal` opens the issuer's page immediately. */
    isPageReady: blockedPage !== undefined && blockedPage.of === cardId,
    reveal: () => void reveal(),
    hide: () => cardId && showOn(cardId, { isRevealed: false }),
  };
}
