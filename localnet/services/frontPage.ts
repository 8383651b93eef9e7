// Links to the pages that stand in for the outside world, for people who try out the wallet.
import type { ServiceContext } from "../service";
import { escapeHtml, webPage } from "../webPage";

const entryHtml = (url: string, name: string, text: string) =>
  `<dt><a href="${escapeHtml(url)}">${escapeHtml(name)}</a></dt><dd>${text}</dd>`;

const STYLE = `<style>dt { margin-top: 1rem; font-weight: 600 } dd { margin: 0 }
td { padding: .25rem 1rem .25rem 0; overflow-wrap: anywhere }</style>`;

export function frontPage({
  route,
  outsideOrigin,
}: Pick<ServiceContext, "route" | "outsideOrigin">) {
  route("GET /net", ({ origin }) => {
    const outside = outsideOrigin();
    const third = `${origin}/net/third`;
    const fields = {
      "Network Name": "Third",
      "App ID": "00aa11bb",
      "RPC Endpoint": `${third}/node`,
      "NNS Endpoint": `${third}/nns/v1`,
      "Explorer Endpoint": `${third}/explorer`,
    };
    const rows = Object.entries(fields).map(
      ([name, value]) => `<tr><td>${name}</td><td><code>${escapeHtml(value)}</code></td></tr>`,
    );
    return webPage({
      title: "The world outside the wallet",
      body: `${STYLE}<p>These pages of the local network play everybody else. Keep <a href="/">the wallet</a> open in a window beside them.</p>
<dl>
${entryHtml("/net/mail", "Mailbox", "Every letter that a service sends, whatever the address: codes of the card and of the mining pool.")}
${entryHtml("/net/merchant", "Merchant", "Sells for KELV and TOVI, by a code or a link.")}
${entryHtml("/net/card-shop", "Card shop", "Takes the payment card.")}
${entryHtml("/net/outside-wallet", "Outside wallet", "Pays for coins that you buy in the wallet.")}
${entryHtml(`${outside}/net/dapp`, "Sample DApp", "Connects to the wallet, and asks it to sign and to pay.")}
${entryHtml("/net/main/bridge", "Bridge", "Makes the request that changes KELV into a coin of Vexa.")}
${entryHtml(`${outside}/product/sarn-metal`, "Miner shop", "Can be looked at here, but takes orders only inside the wallet: press the banner on its home.")}
${entryHtml("/net/main/explorer", "Explorer", `The newest transactions of the Norvane chain; also those of its <a href="/net/test/explorer">test net</a>. The wallet's own links lead to those of the other chains.`)}
</dl>
<h2>A network of your own</h2>
<p>In the wallet's settings press "Mainnet", then "Add New Network", and type:</p>
<table>${rows.join("")}</table>`,
    });
  });
}
