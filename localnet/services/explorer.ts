import { factsPage } from "../factsPage";
import { ownerOf, parseAddress } from "../mainChain/addresses";
import { findNetwork } from "../mainChain/networks";
import { type Call, type ServiceContext, Reply } from "../service";
import { escapeHtml, webPage } from "../webPage";

const NEWEST = 20;

/** The main chain's block explorer, which the wallet's "View on Explorer" links open. */
export function explorer({ route, outside, outsideOrigin, mainChain }: ServiceContext) {
  const transactionsOn = ({ params }: Call) =>
    mainChain(findNetwork(params.network)).read().transactions;

  const transaction = (call: Call) => {
    const txid = (call.params.txid ?? "").replace(/^0x/, "");
    const tx = transactionsOn(call).get(txid);
    return factsPage(
      tx && {
        Transaction: txid,
        Type: tx.kind,
        Block: tx.height ?? "pending",
        Time: new Date(tx.timestamp).toISOString(),
        Inputs: tx.inputs.length,
        Outputs: tx.outputs.length,
      },
    );
  };
  route("GET /net/:network/explorer/tx/:txid", transaction);
  outside("GET /net/:network/explorer/tx/:txid", transaction);

  const account = (call: Call) => {
    const network = findNetwork(call.params.network);
    const text = decodeURIComponent(call.params.address ?? "");
    const address = parseAddress(network, text);
    if (!address) return factsPage(undefined, "address");
    const history = mainChain(network).historyOf(ownerOf(network, address));
    // The transactions of accounts with full privacy are hidden.
    const isPublic = address.kind !== "fullPrivacy";
    return factsPage({
      Address: text,
      Transactions: isPublic ? history.length : "hidden",
      Newest: (isPublic && history.at(-1)?.txid) || "none",
    });
  };
  route("GET /net/:network/explorer/address/:address", account);
  outside("GET /net/:network/explorer/address/:address", account);

  // The wallet shows this page in a frame. Pages of the wallet's own origin can't be framed, so this one is on the next
  // port.
  route(
    "GET /net/:network/explorer",
    ({ path }) => new Reply(302, undefined, { location: outsideOrigin() + path }),
  );
  outside("GET /net/:network/explorer", (call) => {
    const newest = [...transactionsOn(call).values()]
      .sort((one, other) => other.timestamp - one.timestamp)
      .slice(0, NEWEST);
    const base = call.path.replace(/\/$/, "");
    const rows = newest.map(
      ({ txid, kind, timestamp }) =>
        `<li><a href="${escapeHtml(`${base}/tx/${txid}`)}">${escapeHtml(txid.slice(0, 16))}…</a> ${escapeHtml(kind)}, ${new Date(timestamp).toISOString()}</li>`,
    );
    return webPage({
      title: "Newest transactions",
      body: rows.length > 0 ? `<ul>${rows.join("")}</ul>` : "<p>There are no transactions yet.</p>",
    });
  });
}
