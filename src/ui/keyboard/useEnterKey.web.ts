import { useEffect } from "react";
import type { UseEnterKey } from "./useEnterKey.types";

const FIELDS = "input:not([type=search], [type=checkbox], [type=file]), textarea";
/** `Button` marks those that a form is filled in for. */
const MAIN = "[data-main]";

const inView = (root: Element, selector: string) =>
  [...root.querySelectorAll<HTMLElement>(selector)].filter(
    (element) => element.checkVisibility() && !element.closest("[inert]"),
  );

function pressMain(event: KeyboardEvent): void {
  const field = event.target as HTMLElement;
  // A field that does something of its own has said so. Enter also ends a word that is still being composed.
  if (event.key !== "Enter" || event.defaultPrevented || event.isComposing || event.repeat) return;
  if (!field.matches(FIELDS) || field.matches("textarea")) return;
  const form = field.closest("[role=dialog], [role=main]");
  if (!form || inView(form, FIELDS).at(-1) !== field) return;
  const main = inView(form, MAIN).at(-1);
  if (main && main.ariaDisabled !== "true") main.click();
}

export const useEnterKey: UseEnterKey = () =>
  useEffect(() => {
    // Fields let no key event pass to what is around them. Only after it has ended is it known whether they have
    // made something of it.
    const checkAfterwards = (event: KeyboardEvent) => void setTimeout(() => pressMain(event));
    window.addEventListener("keydown", checkAfterwards, { capture: true });
    return () => window.removeEventListener("keydown", checkAfterwards, { capture: true });
  }, []);
