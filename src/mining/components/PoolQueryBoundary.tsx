import type { ComponentProps } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { QueryBoundary } from "@/ui/loading/QueryBoundary";
import { loadErrorKey } from "../pool/apiError";

/** What the pool has answered, or why there is nothing of it yet. */
export function PoolQueryBoundary(props: Omit<ComponentProps<typeof QueryBoundary>, "describe">) {
  const { t } = useTranslation();
  return <QueryBoundary {...props} describe={(error) => t(loadErrorKey(error))} />;
}
