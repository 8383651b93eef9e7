/*
 * Wraps the general `QueryBoundary` so that failed remit requests look alike: a banner with the
 * reason above a retry button. The error text is worked out in one place and used both by the
 * boundary itself and by the error view given to it.
 */
import type { ComponentProps, ReactNode } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { QueryBoundary } from "@/ui/loading/QueryBoundary";
import { remitFailureText } from "../form/remitMessage";
import { BrelRemitBanner } from "./BrelRemitBanner";

type Props = Pick<
  ComponentProps<typeof QueryBoundary>,
  "needs" | "isEmpty" | "empty" | "loading"
> & {
  /** Replaces the service's error message. */
  failureText?: string;
  children: ReactNode;
};

/** Waits for the service's responses. If a request fails, shows the error and a retry button. */
export function RemitQueryBoundary({ failureText, ...rest }: Props) {
  const { t } = useTranslation();
  // `??` falls back to the error's own message only if `failureText` is missing, so an empty
  // string would still replace it.
  const describe = (error: unknown) => failureText ?? remitFailureText(t, error);
  return (
    <QueryBoundary
      {...rest}
      describe={describe}
      failed={(retry, error, isBusy) => (
        <ErrorWithRetry text={describe(error)} onRetry={retry} isBusy={isBusy} />
      )}
    />
  );
}

type ErrorProps = { text: string; onRetry: () => void; isBusy?: boolean };

/**
 * Doesn't depend on the boundary, so it also suits a request that is handled elsewhere.
 */
export function ErrorWithRetry({ text, onRetry, isBusy = false }: ErrorProps) {
  const { t } = useTranslation("common");
  return (
    <>
      <BrelRemitBanner>{text}</BrelRemitBanner>
      <OutlinedButton loading={isBusy} onPress={onRetry}>
        {t("retry")}
      </OutlinedButton>
    </>
  );
}
