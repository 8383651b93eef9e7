import { isWebUrl, openWindow } from "../browser/openWindow";
import type { ExternalLinks } from "./types";

/**
 * Mail opens in a program or on a website. A website needs its own window, or it would replace the wallet. Browsers
 * without `registerProtocolHandler`, such as Safari, only open programs, and could leave that window open and empty.
 */
function openMail(url: string): Window | null {
  const opened = window.open(url, "registerProtocolHandler" in navigator ? "_blank" : "_self");
  if (opened) opened.opener = null;
  return opened;
}

export const externalLinks = {
  open: async (url) => {
    const opened = url.startsWith("mailto:") ? openMail(url) : openWindow(url);
    if (!opened) throw new Error("The browser blocked the new window");
  },
  canOpen: async (url) => isWebUrl(url),
} satisfies ExternalLinks;
