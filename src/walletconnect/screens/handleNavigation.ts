import { externalLinks } from "@/platform/externalLinks";

/** They only open a draft, which the user sends or drops. */
const DRAFT = /^(mailto|tel|sms):/i;

/**
 * A page goes on inside the app; what belongs to another app opens there, if the user has asked for it. Where nobody
 * can tell whether he has, only drafts open.
 */
export function handleNavigation(url: string, isPress: boolean | undefined): boolean {
  if (/^(https?:\/\/|about:)/.test(url)) return true;
  if (isPress ?? DRAFT.test(url)) externalLinks.open(url).catch(() => undefined);
  return false;
}
