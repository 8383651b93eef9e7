import type { ComponentProps } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { Answered } from "@/ui/loading/Answered";
import { loadErrorKey } from "../pool/apiError";

/** What the pool has answered, or why there is nothing of it yet. */
export function PoolAnswer(props: Omit<ComponentProps<typeof Answered>, "describe">) {
  const { t } = useTranslation();
  return <Answered {...props} describe={(error) => t(loadErrorKey(error))} />;
}
