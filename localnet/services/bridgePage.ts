// The bridge's page for payment requests: the payer scans the QR code with the wallet and pays the bridge's treasury.
import encodeQR from "qr";
import { parseAddress } from "../mainChain/addresses";
import { findNetwork, type NetworkName } from "../mainChain/networks";
import type { Call, ServiceContext } from "../service";
import { escapeHtml, webPage } from "../webPage";

/**
 * The names serve as form fields, as query parameters and as keys in the QR code's memo, so
 * renaming one changes what the wallet reads.
 */
const FIELDS = [
  { name: "from", label: "Payer (the short address of an account on the main chain)" },
  { name: "recipient", label: "Recipient (an address on the layer-2 chain)" },
  { name: "value", label: "Amount in KELV" },
] as const;

type Request = Record<(typeof FIELDS)[number]["name"], string>;

/**
 * Without a method, the form sends its fields in the query of the same page. The values come from
 * the URL, so they're escaped before they go back into the HTML.
 */
const formHtml = (request: Request) => `<form>
${FIELDS.map(
  ({ name, label }) =>
    `<label>${label}<input name="${name}" value="${escapeHtml(request[name])}" required autocomplete="off"></label>`,
).join("\n")}
<button>Create the QR code</button></form>`;

/** The error message for an invalid request, or undefined. */
function problemWith(
  network: NetworkName,
  { from, recipient, value }: Request,
): string | undefined {
  if (!parseAddress(network, from)) return "The payer must be an address on this network.";
  if (!/^0x[0-9a-f]{40}$/i.test(recipient))
    return 'The recipient must be "0x" and 40 hexadecimal digits.';
  // Allows up to 12 digits before the point: "0.0000001" passes, while "1.", ".5" and "1e3" don't.
  // The pattern also fits "0" and "0.00", which is why the number is checked as well.
  if (!/^\d{1,12}(\.\d{1,7})?$/.test(value) || Number(value) === 0) {
    return "The amount must be a number above 0 with at most 7 decimals.";
  }
  return undefined;
}

export function bridgePage({ route, mainChain }: ServiceContext) {
  route("GET /net/:network/bridge", ({ params, query }: Call) => {
    const network = findNetwork(params.network);
    const read = (name: string) => (query.get(name) ?? "").trim();
    const request = { from: read("from"), recipient: read("recipient"), value: read("value") };
    const title = network === "main" ? "Bridge" : `Bridge (${network})`;
    const form = formHtml(request);
    // A first visit has no query and gets the empty form without an error. With any parameter at
    // all, the request is checked.
    if (query.size === 0) return webPage({ title, body: form });
    const problem = problemWith(network, request);
    // The form keeps what was entered, so the payer can correct it. The problem is one of the
    // fixed texts above and needs no escaping.
    if (problem) return webPage({ title, body: `<p>${problem}</p>${form}`, status: 400 });

    const to = mainChain(network).serviceAddress("bridge");
    // The wallet gets the request as JSON, with the treasury's address on this network added as
    // `to`. The amount remains the string that was typed in.
    const code = encodeQR(JSON.stringify({ memo: { ...request, to } }), "gif", {
      ecc: "medium",
      border: 4,
      scale: 6,
    });
    // The image is part of the page itself, so the picture shown and the download are the same and
    // no further route is needed.
    const picture = `data:image/gif;base64,${Buffer.from(code).toString("base64")}`;
    return webPage({
      title,
      body: `<p style="overflow-wrap: anywhere">${escapeHtml(request.value)} KELV for ${escapeHtml(request.recipient)}</p>
<img src="${picture}" width="340" height="340" style="max-width: 100%; height: auto; image-rendering: pixelated" alt="QR code">
<p><a download="bridge.gif" href="${picture}">Save the image</a>. In the wallet's settings, press "(W)KELV", then "From Album", and select
the image.</p>${form}`,
    });
  });
}
