import { useEffect, useRef, useState } from "react";
import { useAppState } from "@/base/query/useAppState";
import { i18n } from "@/i18n/i18n";
import { appState } from "@/platform/appState";
import type { Brel3DSPrompt } from "../client/cardSchemas";
import { brelList3DS, brelRespond3DS } from "../client/cardCalls";
import { brelCardNow, brelFailure } from "../client/cardClient";
import { isOutcomeUnknown } from "../funding/idempotencyKeys";

const POLL_MS = 15_000;
/** Spreads out the requests of devices that wake up at the same time. */
const JITTER_MS = 2000;
const MAX_POLL_MS = 30_000;
const EXPIRY_CHECK_MS = 1000;

const expiryOf = ({ expires_at: at }: Brel3DSPrompt): number => {
  const time = Date.parse(at ?? "");
  return Number.isNaN(time) ? Infinity : time;
};
const isPending = (prompt: Brel3DSPrompt) => expiryOf(prompt) > brelCardNow();

/** Adds new prompts at the end. If there are any, also removes expired ones. */
function withNew(
  known: readonly Brel3DSPrompt[],
  listed: readonly Brel3DSPrompt[],
): readonly Brel3DSPrompt[] {
  const added = listed.filter(
    (prompt) => isPending(prompt) && !known.some(({ auth_id: id }) => id === prompt.auth_id),
  );
  return added.length > 0 ? [...known.filter(isPending), ...added] : known;
}

type Problem = { text: string; isExpired: boolean };

/** The service lists a prompt until it's answered or has expired. */
const isStillListed = async (authId: string): Promise<boolean> =>
  (await brelList3DS()).some(({ auth_id: id }) => id === authId);

/** The purchases that are waiting for the user, polled while the app is in the foreground. */
export function useBrel3DSPrompts(enabled: boolean) {
  const [pendingPrompts, setPrompts] = useState<readonly Brel3DSPrompt[]>([]);
  const [pendingDecision, setDecision] = useState<"approve" | "reject">();
  const [problems, setProblems] = useState<Partial<Record<string, Problem>>>({});
  const [isInFront, setIsInFront] = useState(() => appState.current() === "active");
  useAppState((state) => setIsInFront(state === "active"));

  const pollingSince = useRef<number>(undefined);
  /** IDs of answered prompts. A list that was requested before the user answered still includes them. */
  const answered = useRef(new Set<string>());
  /** The user's answers that the service may not have received. */
  const unconfirmed = useRef(new Map<string, boolean[]>());
  const isPolling = enabled && isInFront;
  if (!enabled && pendingPrompts.length > 0) setPrompts([]);
  useEffect(() => {
    if (!isPolling) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isWanted = true;
    if (Date.now() - (pollingSince.current ?? Infinity) > MAX_POLL_MS) {
      pollingSince.current = undefined;
    }
    const poll = async () => {
      if (pollingSince.current !== undefined) return;
      const since = Date.now();
      pollingSince.current = since;
      try {
        const listed = await brelList3DS();
        const open = listed.filter(({ auth_id: id }) => !answered.current.has(id));
        // Use the list even if the app was in the background in the meantime. Returning to the app doesn't start a new
        // poll unless this one takes too long.
        setPrompts((known) => withNew(known, open));
      } catch {
        // The next poll tries again.
      }
      if (pollingSince.current === since) pollingSince.current = undefined;
    };
    const waitAndPoll = () => {
      const next = async () => {
        await poll();
        if (isWanted) waitAndPoll();
      };
      timer = setTimeout(() => void next(), POLL_MS + (Math.random() * 2 - 1) * JITTER_MS);
    };
    void poll();
    waitAndPoll();
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [isPolling]);

  const current = pendingPrompts[0];
  const expiry = current ? expiryOf(current) : Infinity;
  useEffect(() => {
    if (expiry === Infinity) return undefined;
    const dropExpired = () =>
      setPrompts((all) => (all.every(isPending) ? all : all.filter(isPending)));
    // A single timer wouldn't be enough, since it stops while the device sleeps, and either clock may change.
    const timer = setInterval(dropExpired, EXPIRY_CHECK_MS);
    return () => clearInterval(timer);
  }, [expiry]);

  const drop = (authId: string) =>
    setPrompts((all) => all.filter(({ auth_id: id }) => id !== authId));

  const respond = async (approve: boolean) => {
    if (!current || pendingDecision) return;
    const { auth_id: authId } = current;
    const setProblem = (problem: Problem | undefined) =>
      setProblems((all) => ({ ...all, [authId]: problem }));
    const settle = () => {
      answered.current.add(authId);
      drop(authId);
    };
    setDecision(approve ? "approve" : "reject");
    setProblem(undefined);
    try {
      await brelRespond3DS(authId, approve);
      settle();
    } catch (error) {
      const { status, detail } = brelFailure(error);
      const previousAnswers = unconfirmed.current.get(authId) ?? [];
      if (isOutcomeUnknown(error)) unconfirmed.current.set(authId, [...previousAnswers, approve]);
      const isOver =
        status === 409 ||
        (isOutcomeUnknown(error) && !(await isStillListed(authId).catch(() => true)));
      const unconfirmedAnswers = unconfirmed.current.get(authId) ?? [];
      if (
        isOver &&
        isPending(current) &&
        unconfirmedAnswers.length > 0 &&
        unconfirmedAnswers.every((it) => it === approve)
      ) {
        // The prompt is closed but hasn't expired, so it was answered, most likely by an attempt whose response was
        // lost.
        settle();
      } else if (isOver) {
        const text = i18n.t(
          unconfirmedAnswers.length > 0 ? "own:cardAnswerUnsure" : "card:threeDS.expired",
        );
        setProblem({ isExpired: true, text });
      } else setProblem({ isExpired: false, text: detail });
    }
    setDecision(undefined);
  };

  const problem = current && problems[current.auth_id];
  return {
    pendingPrompts,
    current,
    pendingDecision,
    expired: problem?.isExpired ?? false,
    error: problem?.text,
    respond: (approve: boolean) => void respond(approve),
    dismiss: () => current && drop(current.auth_id),
  };
}
