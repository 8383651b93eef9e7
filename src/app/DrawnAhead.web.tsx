import { Activity, useLayoutEffect, useState } from "react";
import { ScreenInUse } from "@/ui/parts/screenUse";
import type { DrawnAhead as Contract } from "./DrawnAhead.types";

/** Drawn in the pauses of whatever else goes on. */
export const DrawnAhead: Contract = ({ isInView, children }) => {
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
