import { use, useId, useLayoutEffect, type ReactNode } from "react";
import { useCarriedContexts } from "./carriedContexts";
import { HostContext } from "./LayerHost";

type LayerProps = {
  children: ReactNode;
  /** For screen readers. */
  label?: string;
  /** Called for the system's back action, or Escape in browsers. The layer itself only closes when it unmounts. */
  onBack: () => void;
  /** Set this while the layer fades or slides out: it's still rendered, but what's under it can be used again. */
  leaving?: boolean;
  /** How long the user must not have tapped before the layer can be used, if not the default. */
  shieldMs?: number;
};

/** Shows its children over the whole screen while it's mounted. Has no look of its own. */
export function Layer({ children, label, onBack, leaving = false, shieldMs }: LayerProps) {
  const host = use(HostContext);
  if (!host) throw new Error("A layer needs a LayerHost above it.");
  const id = useId();
  const carry = useCarriedContexts();
  useLayoutEffect(() => {
    host.show({ id, label, leaving, shieldMs, onBack, content: carry(children) });
  });
  useLayoutEffect(() => () => host.remove(id), [host, id]);
  return null;
}
