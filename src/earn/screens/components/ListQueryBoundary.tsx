import type { ComponentProps } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { QueryBoundary } from "@/ui/loading/QueryBoundary";
import { EmptyState } from "./EmptyState";

type Props = Omit<ComponentProps<typeof QueryBoundary>, "describe" | "failed">;

/**
 * Shows a list from the chain, or that it's loading, empty, or unavailable. There's no retry button, since failed
 * queries are retried automatically.
 */
export function ListQueryBoundary(props: Props) {
  const { t } = useTranslation("common");
  const failureText = t("networkUnstable");
  return (
    <QueryBoundary
      {...props}
      describe={() => failureText}
      failed={() => <EmptyState title={failureText} />}
    />
  );
}
