import { use, useId, useLayoutEffect, type ReactNode } from "react";
import { useCarriedContexts } from "./carriedContexts";
import { HostContext } from "./LayerHost";

type LayerProps = {
  children: ReactNode;
  /** What a screen reader calls it. */
  label?: string;
  /** The system back action, Escape in the browser. The layer itself closes only when it unmounts. */
  onBack: () => void;
  /** Set while it fades or slides out: it is still drawn, and what lies under it is in use again. */
  leaving?: boolean;
};

/** Draws its content over the whole screen for as long as it is mounted. Brings no look of its own. */
export function Layer({ children, label, onBack, leaving = false }: LayerProps) {
  const host = use(HostContext);
  if (!host) throw new Error("A layer needs a LayerHost above it.");
  const id = useId();
  const carry = useCarriedContexts();
  useLayoutEffect(() => {
    host.show({ id, label, leaving, onBack, content: carry(children) });
  });
  useLayoutEffect(() => () => host.remove(id), [host, id]);
  return null;
}
