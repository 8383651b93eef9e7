import { externalLinks } from "@/platform/externalLinks";
import { handleNavigation } from "./handleNavigation";

test.each([
  ["a web page opens inside the app", "https://example.org", undefined, "inside"],
  [
    "a link to another app opens there if the user pressed it",
    "tg://resolve?domain=kelv",
    true,
    "outside",
  ],
  ["a draft that the page opens by itself is blocked", "mailto:a@example.org", false, "nowhere"],
  [
    "an email draft opens even if presses can't be detected",
    "mailto:a@example.org",
    undefined,
    "outside",
  ],
  ["a phone number opens even if presses can't be detected", "TEL:+4930123", undefined, "outside"],
  ["a text message opens even if presses can't be detected", "sms:+4930123", undefined, "outside"],
  [
    "another app doesn't open if presses can't be detected",
    "intent://pay#Intent;scheme=bank;end",
    undefined,
    "nowhere",
  ],
] as const)("%s", (_, url, isPress, where) => {
  const open = jest.spyOn(externalLinks, "open").mockReset().mockResolvedValue(undefined);
  expect(handleNavigation(url, isPress)).toBe(where === "inside");
  expect(open.mock.calls).toEqual(where === "outside" ? [[url]] : []);
});
