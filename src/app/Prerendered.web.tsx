import { Activity, useLayoutEffect, useState } from "react";
import { ScreenInUse } from "@/ui/navigation/screenUse";
import type { Prerendered as Contract } from "./Prerendered.types";

/** Drawn in the pauses of whatever else goes on. */
export const Prerendered: Contract = ({ isInView, children }) => {
  const [isShown, setIsShown] = useState(isInView);
  // The screens hear of no change before they show. Shown from here, they catch up ahead of the first picture.
  // oxlint-disable-next-line react/set-state-in-effect -- it must have no amount that the user hides
  useLayoutEffect(() => setIsShown(isInView), [isInView]);
  return (
    <ScreenInUse value={isShown}>
      <Activity mode={isShown ? "visible" : "hidden"}>{children}</Activity>
    </ScreenInUse>
  );
};
