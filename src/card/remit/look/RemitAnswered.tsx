import type { ComponentProps, ReactNode } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { QueryBoundary } from "@/ui/loading/Answered";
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
export function RemitAnswered({ failureText, ...rest }: Props) {
  const { t } = useTranslation();
  const describe = (failure: unknown) => failureText ?? remitFailureText(t, failure);
  return (
    <QueryBoundary
      {...rest}
      describe={describe}
      failed={(retry, failure, isBusy) => (
        <FailedAnswer text={describe(failure)} onRetry={retry} isBusy={isBusy} />
      )}
    />
  );
}

type FailedProps = { text: string; onRetry: () => void; isBusy?: boolean };

export function FailedAnswer({ text, onRetry, isBusy = false }: FailedProps) {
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
