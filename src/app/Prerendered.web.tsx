import { Activity, useLayoutEffect, useState } from "react";
import { ScreenInUse } from "@/ui/navigation/screenUse";
import type { Prerendered as Contract } from "./Prerendered.types";

/** React renders the hidden screens at low priority, in between everything else. */
export const Prerendered: Contract = ({ isInView, children }) => {
  const [isShown, setIsShown] = useState(isInView);
  // Hidden screens don't get updates. Showing them from a layout effect lets them catch up before the first paint.
  // oxlint-disable-next-line react/set-state-in-effect -- otherwise, a hidden amount could show for a moment
  useLayoutEffect(() => setIsShown(isInView), [isInView]);
  return (
    <ScreenInUse value={isShown}>
      <Activity mode={isShown ? "visible" : "hidden"}>{children}</Activity>
    </ScreenInUse>
  );
};
