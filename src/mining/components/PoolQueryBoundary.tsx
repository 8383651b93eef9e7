import type { ComponentProps } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { QueryBoundary } from "@/ui/loading/QueryBoundary";
import { loadErrorKey } from "../pool/apiError";

/** Waits for the pool's responses, and explains errors. */
export function PoolQueryBoundary(props: Omit<ComponentProps<typeof QueryBoundary>, "describe">) {
  const { t } = useTranslation();
  return <QueryBoundary {...props} describe={(error) => t(loadErrorKey(error))} />;
}
