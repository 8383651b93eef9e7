/*
 * Writes the path of the root stack to the address bar after each navigation state change.
 */
import { useEffect } from "react";
import { addressBar } from "@/platform/addressBar";
import { navigationRef } from "@/ui/navigationRef";
import { urlPathOf } from "./urls";

/** Keeps the browser's address in sync with the current screen. */
export const useAddressBar = (): void =>
  useEffect(() => {
    const show = () => {
      const state = navigationRef.isReady() ? navigationRef.getRootState() : undefined;
      if (state) addressBar.show(urlPathOf(state.routes));
    };
    // The listener only reports later changes, so the state that already exists is shown here.
    show();
    return navigationRef.addListener("state", show);
  }, []);
