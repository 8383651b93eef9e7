import type { ComponentProps } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { QueryBoundary } from "@/ui/loading/QueryBoundary";
import { EmptyState } from "./EmptyState";

type Props = Omit<ComponentProps<typeof QueryBoundary>, "describe" | "failed">;

/** What was read of the chain: on its way, out of reach, empty, or there. The page itself is pulled to read it again. */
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
