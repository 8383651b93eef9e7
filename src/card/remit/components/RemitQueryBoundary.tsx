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
  /** In place of what the service says. */
  failureText?: string;
  children: ReactNode;
};

/** Waits for answers of the service; a failure has its words and a way on. */
export function RemitQueryBoundary({ failureText, ...rest }: Props) {
  const { t } = useTranslation();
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
