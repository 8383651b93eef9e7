import { useEffect } from "react";
import type { UseEnterKey } from "./useEnterKey.types";

const FIELDS = "input:not([type=search], [type=checkbox], [type=file]), textarea";
/** `Button` sets this on buttons that can submit a form. */
const MAIN = "[data-main]";

const inView = (root: Element, selector: string) =>
  [...root.querySelectorAll<HTMLElement>(selector)].filter(
    // Safari before 17.4 can't check the visibility.
    (element) => (element.checkVisibility?.() ?? true) && !element.closest("[inert]"),
  );

function pressMain(event: KeyboardEvent): void {
  const field = event.target as HTMLElement;
  // `defaultPrevented` means that the field handled Enter itself.
  if (event.key !== "Enter" || event.defaultPrevented || event.repeat) return;
  // Enter only accepts a word from an input method, such as one for Chinese. In Safari, the composition has already
  // ended then, and only the key code tells.
  if (event.isComposing || event.keyCode === 229) return;
  if (!field.matches(FIELDS) || field.matches("textarea")) return;
  const form = field.closest("[role=dialog], [role=main]");
  if (!form || inView(form, FIELDS).at(-1) !== field) return;
  const main = inView(form, MAIN).at(-1);
  if (main && main.ariaDisabled !== "true") main.click();
}

export const useEnterKey: UseEnterKey = () =>
  useEffect(() => {
    // Text fields keep key events from bubbling, so this listens in the capture phase. That comes before the field's
    // own handler, so the check waits until the field has had its chance to handle the key.
    const checkAfterwards = (event: KeyboardEvent) => void setTimeout(() => pressMain(event));
    window.addEventListener("keydown", checkAfterwards, { capture: true });
    return () => window.removeEventListener("keydown", checkAfterwards, { capture: true });
  }, []);
