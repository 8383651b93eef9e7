import { parseChatScript } from "@/base/config/chatScript";
import { buildChatHtml, saleSmartlyLanguage, staysInChat } from "./chatPage";

test.each([
  ["https://plugin.chat.example/js/project.js?id=7", "https://plugin.chat.example", "chat.example"],
  ["http://localhost:8100/widget.js", "http://localhost:8100", "localhost"],
  ["https://10.0.0.1/widget.js", "https://10.0.0.1", "10.0.0.1"],
  ["http://chat.example/widget.js", undefined, undefined],
  ["javascript:alert(1)", undefined, undefined],
  ["", undefined, undefined],
])("the origin of the chat script %j: %s", (url, baseOrigin, widgetDomain) => {
  const script = parseChatScript(url);
  expect([script?.baseOrigin, script?.widgetDomain]).toEqual([baseOrigin, widgetDomain]);
});

test.each([
  ["https://chat.example/a", true],
  ["https://files.chat.example", true],
  ["about:srcdoc", true],
  ["https://badchat.example", false],
  ["https://elsewhere.example/?from=chat.example", false],
  ["intent://chat.example", false],
])("%s stays inside the chat: %p", (url, stays) => {
  expect(staysInChat(url, parseChatScript("https://plugin.chat.example/x.js")!)).toBe(stays);
});

test("the script's URL can't inject code into the page", () => {
  const url = `https://chat.example/"></script><script>steal()</script>`;
  const html = buildChatHtml(parseChatScript(url)!, "ru", "Not reached");
  expect(html).not.toContain("<script>steal()");
  expect(html).toContain('lang="ru-RU"');
  expect(saleSmartlyLanguage("xx")).toBe("en-US");
});
