// The support chat is a third-party script. It runs on a page of its own, which only tells it the user's language. That
// page must never share an origin with the wallet, or the script could read the stored keys.
import type { ChatScript } from "@/base/config/chatScript";
import type { LanguageCode } from "@/i18n/languages";

/** The chat service's language codes, where they differ from ours. */
const CHAT_LANGUAGES: Partial<Record<LanguageCode, string>> = { ru: "ru-RU" };

const SUPPORTED_LANGUAGES: readonly string[] = [
  "de",
  "en-US",
  "es",
  "fr",
  "it",
  "id",
  "ko",
  "nl",
  "pt",
  "ru",
  "zh-CN",
  "zh-HK",
] satisfies LanguageCode[];

export const saleSmartlyLanguage = (language: string): string =>
  SUPPORTED_LANGUAGES.includes(language)
    ? (CHAT_LANGUAGES[language as LanguageCode] ?? language)
    : "en-US";

/** Links to other sites open outside the chat. */
export function staysInChat(url: string, { widgetDomain }: ChatScript): boolean {
  if (!/^https?:/i.test(url)) return /^(about|data|blob):/i.test(url);
  if (!URL.canParse(url)) return false;
  const { hostname } = new URL(url);
  return hostname === widgetDomain || hostname.endsWith(`.${widgetDomain}`);
}

const escapeHtml = (text: string) =>
  text.replace(/&/g, "&amp;").replace(/"/g, "&quot;").replace(/</g, "&lt;");

/** Turns text into a string literal for a script. A "</script>" in it would otherwise end the script. */
const toScriptLiteral = (text: string) => JSON.stringify(text).replace(/</g, "\\u003c");

/** The page around the chat's script. If the script can't be loaded, the page shows `notReached` and keeps trying. */
export function buildChatHtml(
  { url, widgetDomain }: ChatScript,
  language: string,
  notReached: string,
): string {
  const chatLanguage = saleSmartlyLanguage(language);
  return `<!doctype html>
<html lang="${escapeHtml(chatLanguage)}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no">
<style>
html, body { width: 100%; height: 100%; margin: 0; padding: 0; background: transparent; }
#not-reached { margin: 0; padding: 32px 24px; font: 16px/1.5 sans-serif; text-align: center; color: #767676; }
</style>
</head>
<body>
<script>
(function () {
  var language = ${toScriptLiteral(chatLanguage)};
  function define(owner, name, get) {
    try { Object.defineProperty(owner, name, { configurable: true, get: get }); } catch (ignored) {}
  }
  define(navigator, "language", function () { return language; });
  define(navigator, "languages", function () { return [language]; });

  // In a sandboxed frame, every access to storage throws, and the chat's script would fail.
  function memory() {
    var kept = new Map();
    return {
      get length() { return kept.size; },
      key: function (at) { return Array.from(kept.keys())[at] || null; },
      getItem: function (name) { return kept.has(String(name)) ? kept.get(String(name)) : null; },
      setItem: function (name, value) { kept.set(String(name), String(value)); },
      removeItem: function (name) { kept.delete(String(name)); },
      clear: function () { kept.clear(); }
    };
  }
  ["localStorage", "sessionStorage"].forEach(function (name) {
    try { window[name].length; } catch (refused) {
      var storage = memory();
      define(window, name, function () { return storage; });
    }
  });
  try { document.cookie; } catch (refused) {
    Object.defineProperty(document, "cookie", { get: function () { return ""; }, set: function () {} });
  }

  var domain = ${toScriptLiteral(widgetDomain)};
  document.addEventListener("click", function (event) {
    var link = event.target.closest && event.target.closest("a[href]");
    if (!link || !/^https?:$/.test(link.protocol)) return;
    if (link.hostname === domain || link.hostname.endsWith("." + domain)) return;
    event.preventDefault();
    window.open(link.href, "_blank", "noopener");
  });
})();
</script>
<p id="not-reached" role="alert" hidden>${escapeHtml(notReached)}</p>
<script>
var notReached = document.getElementById("not-reached");
function askAgain() {
  notReached.hidden = false;
  setTimeout(function () {
    var script = document.createElement("script");
    script.onload = function () { notReached.hidden = true; };
    script.onerror = askAgain;
    script.src = ${toScriptLiteral(url)};
    document.body.appendChild(script);
  }, 10000);
}
</script>
<script src="${escapeHtml(url)}" onerror="askAgain()"></script>
<script>
(function () {
  try {
    var ssq = (window.ssq = window.ssq || []);
    ssq.push("onReady", function () {
      window.ssq.push("hideCloseIcon");
      window.ssq.push("chatOpen");
      window.ssq.push("setLoginInfo", {
        language: ${toScriptLiteral(chatLanguage)}, label_names: [], custom_fields_ext: {}
      });
      setTimeout(function () { window.ssq.push("chatOpen"); }, 600);
    });
  } catch (ignored) {}

  // The chat opens as a small window in the corner of a page. Here, it must fill the page.
  var whole = {
    position: "fixed", top: "0", left: "0", width: "100vw", height: "100vh", "max-width": "100vw",
    "max-height": "100vh", border: "none", "border-radius": "0", "z-index": "2147483647"
  };
  var timesLeft = 100;
  var stretching = setInterval(function () {
    if (!notReached.hidden) return;
    if ((timesLeft -= 1) === 0) clearInterval(stretching);
    document.querySelectorAll("iframe").forEach(function (frame) {
      var box = frame.getBoundingClientRect();
      if (box.width <= 200 || box.height <= 200) return;
      Object.keys(whole).forEach(function (name) {
        frame.style.setProperty(name, whole[name], "important");
      });
    });
  }, 200);
})();
</script>
</body>
</html>`;
}
