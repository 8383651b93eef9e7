import { externalLinks } from "@/platform/externalLinks";

/** These only open a draft, which the user can send or discard. */
const DRAFT = /^(mailto|tel|sms):/i;

/**
 * Returns true for web pages, which open inside the app. Links to other apps open in those apps, but only if the user
 * pressed them. If presses can't be detected, `isPress` is undefined, and only drafts open.
 */
export function handleNavigation(url: string, isPress: boolean | undefined): boolean {
  if (/^(https?:\/\/|about:)/.test(url)) return true;
  if (isPress ?? DRAFT.test(url)) externalLinks.open(url).catch(() => undefined);
  return false;
}
