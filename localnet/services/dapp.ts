// A sample DApp for trying out the wallet's connections. Like a real DApp, it has a different origin than the wallet:
// it's served from the outside world's port.
import { VEXA_TOKENS } from "../evm/vexaContracts";
import { type ServiceContext, Reply } from "../service";
import { escapeHtml, webPage } from "../webPage";

const HOME = "/net/dapp";
const USDC = "0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48";
const BSC_USDC = "0x33c56601d47a8c7b753655ac266d29cd321b838c";

let bundle: Promise<string> | undefined;

/** Imports the bundler only when it's needed, since it can't be loaded in the DOM environment of screen tests. */
async function makeBundle(): Promise<string> {
  const { pageScript } = await import("../../tools/pageScript");
  return pageScript(`import "./localnet/dapp/dapp"`);
}

const BODY = `<p id="loading">Loading…</p>
<div id="connect" hidden><button id="new">Connect a wallet</button>
<div id="pairing" hidden>
<p>Scan this QR code with the wallet, or <a id="save" download="pairing.gif">save the image</a> and select it in the scanner:</p>
<img id="code" width="280" height="280" style="image-rendering: pixelated" alt="QR code">
<label>Or paste this link into the address bar of the wallet's window
<textarea id="link" readonly rows="4"></textarea></label></div></div>
<div id="session" hidden>
<p>Connected: <code id="account"></code><br>Balance: <span id="balance"></span></p>
<label>Chain<select id="chain"></select></label>
<div id="kinds" style="display: flex; flex-wrap: wrap; gap: .5rem; margin: 1rem 0"></div>
<label>Request<textarea id="request" rows="12" style="font: 13px ui-monospace, monospace"></textarea></label>
<p><button id="ask">Send request</button> <button id="twice">Send twice</button>
<button id="end">Disconnect</button></p></div>
<ul id="answers" style="padding-left: 1rem"></ul>`;

const ICON = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48"><rect width="48" height="48" rx="10" fill="#f59e0b"/><path d="M14 30l10-16 10 16z" fill="#fff"/></svg>`;

export function dapp({ outside, origin }: Pick<ServiceContext, "outside" | "origin">) {
  outside(`GET ${HOME}`, (call) => {
    const node = (path: string) => `${call.origin}/net/${path}`;
    const settings = {
      relayUrl: `${origin().replace(/^http/, "ws")}/net/connect-relay`,
      walletOrigin: origin(),
      chains: {
        44001: { name: "Vexa", node: node("main/vexa"), token: VEXA_TOKENS.DORU },
        1: { name: "Ethereum", node: node("main/ethereum"), token: USDC },
        44005: { name: "Vexa testnet", node: node("test/vexa"), token: VEXA_TOKENS.DORU },
        97: { name: "BSC testnet", node: node("test/bsc"), token: BSC_USDC },
        137: { name: "A chain that the wallet doesn't support", token: USDC },
      },
    };
    const json = JSON.stringify(settings).replaceAll("<", "\\u003c");
    return webPage({
      title: "Sample DApp",
      body: `${BODY}<script id="settings" type="application/json">${json}</script>
<script src="${escapeHtml(`${HOME}/dapp.js`)}"></script>`,
    });
  });
  outside(`GET ${HOME}/dapp.js`, async () => {
    bundle ??= makeBundle();
    return new Reply(200, await bundle, { "content-type": "text/javascript; charset=utf-8" });
  });
  outside(`GET ${HOME}/icon.svg`, () => new Reply(200, ICON, { "content-type": "image/svg+xml" }));
}
