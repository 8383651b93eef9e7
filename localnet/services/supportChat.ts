// The chat widget of an outside support desk: a script that reads its commands from `window.ssq` and shows its panel in
// a frame. The commands it received are listed at /net/_control/calls.
import { type ServiceContext, Reply } from "../service";

const WIDGET = `(function () {
  // Like the real widget, this remembers its visitors, and fails if the page has no storage.
  localStorage.setItem("ssq-visitor", "1");
  var isReady = false;
  var whenReady = [];
  function tell(command, value) {
    // The page that embeds the widget may have any origin, or none.
    fetch(SERVICE + "/commands", {
      method: "POST",
      mode: "no-cors",
      headers: { "content-type": "text/plain" },
      body: JSON.stringify({ command: command, value: value, language: navigator.language })
    });
  }
  function run(command, value) {
    if (command === "onReady") {
      if (isReady) value();
      else whenReady.push(value);
      return;
    }
    tell(command, value);
    if (command === "chatOpen") open();
  }
  function open() {
    if (document.getElementById("ssq-panel")) return;
    var panel = document.createElement("iframe");
    panel.id = "ssq-panel";
    panel.title = "Support";
    panel.style.cssText = "position: fixed; right: 20px; bottom: 20px; width: 320px; height: 420px";
    panel.srcdoc = PANEL;
    document.body.appendChild(panel);
  }
  var waiting = window.ssq || [];
  window.ssq = { push: function (command, value) { run(command, value); return 0; } };
  setTimeout(function () {
    for (var at = 0; at < waiting.length; at += 1) {
      var hasValue = typeof waiting[at + 1] !== "string";
      run(waiting[at], hasValue ? waiting[at + 1] : undefined);
      if (hasValue) at += 1;
    }
    isReady = true;
    whenReady.forEach(function (call) { call(); });
  });
})();`;

const PANEL = `<!doctype html><meta name="viewport" content="width=device-width">
<style>
  body { margin: 0; padding: 24px; font: 16px/1.5 system-ui; background: #fff; color: #1c2024; }
  p { max-width: 18em; padding: 12px 16px; border-radius: 16px 16px 16px 4px; background: #ebebeb; }
</style>
<p>Hello! This is the local network's support desk. No one is here.</p>`;

export function supportChat({ route }: ServiceContext) {
  route("GET /net/support-chat/widget.js", ({ origin }) => {
    const service = JSON.stringify(`${origin}/net/support-chat`);
    const script = WIDGET.replace("SERVICE", service).replace("PANEL", JSON.stringify(PANEL));
    return new Reply(200, script, { "content-type": "text/javascript; charset=utf-8" });
  });
  route("POST /net/support-chat/commands", () => new Reply(204));
}
