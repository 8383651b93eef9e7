import { externalLinks } from "@/platform/externalLinks";
import { handleNavigation } from "./handleNavigation";

test.each([
  ["a page goes on inside", "https://example.org", undefined, "inside"],
  ["a followed link opens its app", "tg://resolve?domain=kelv", true, "outside"],
  ["what a page starts by itself is dropped", "mailto:a@example.org", false, "nowhere"],
  ["a draft opens where presses aren't told", "mailto:a@example.org", undefined, "outside"],
  ["so does a call", "TEL:+4930123", undefined, "outside"],
  ["and a message", "sms:+4930123", undefined, "outside"],
  ["another app doesn't", "intent://pay#Intent;scheme=bank;end", undefined, "nowhere"],
] as const)("%s", (_, url, isPress, where) => {
  const open = jest.spyOn(externalLinks, "open").mockReset().mockResolvedValue(undefined);
  expect(handleNavigation(url, isPress)).toBe(where === "inside");
  expect(open.mock.calls).toEqual(where === "outside" ? [[url]] : []);
});
