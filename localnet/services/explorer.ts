import { factsPage } from "../factsPage";
import { ownerOf, readAddress } from "../mainChain/addresses";
import { networkNamed } from "../mainChain/networks";
import { type Call, type Desk, Reply } from "../service";
import { escaped, webPage } from "../webPage";

const NEWEST = 20;

/** Where "View on Explorer" leads, and the explorer itself. */
export function explorer({ route, outside, outsideOrigin, mainChain }: Desk) {
  const transactionsOn = ({ params }: Call) =>
    mainChain(networkNamed(params.network)).read().transactions;

  const transaction = (call: Call) => {
    const txid = (call.params.txid ?? "").replace(/^0x/, "");
    const tx = transactionsOn(call).get(txid);
    return factsPage(
      tx && {
        Transaction: txid,
        Type: tx.kind,
        Block: tx.height ?? "none yet",
        Time: new Date(tx.timestamp).toISOString(),
        Inputs: tx.inputs.length,
        Outputs: tx.outputs.length,
      },
    );
  };
  route("GET /net/:network/explorer/tx/:txid", transaction);
  outside("GET /net/:network/explorer/tx/:txid", transaction);

  const account = (call: Call) => {
    const network = networkNamed(call.params.network);
    const text = decodeURIComponent(call.params.address ?? "");
    const address = readAddress(network, text);
    if (!address) return factsPage(undefined, "address");
    const history = mainChain(network).historyOf(ownerOf(network, address));
    // Accounts with full privacy show nothing.
    const isOpen = address.kind !== "fullPrivacy";
    return factsPage({
      Address: text,
      Transactions: isOpen ? history.length : "hidden",
      Newest: (isOpen && history.at(-1)?.txid) || "none",
    });
  };
  route("GET /net/:network/explorer/address/:address", account);
  outside("GET /net/:network/explorer/address/:address", account);

  // The wallet shows it in a frame, which no page of the wallet's own origin may be in.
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
        `<li><a href="${escaped(`${base}/tx/${txid}`)}">${escaped(txid.slice(0, 16))}…</a> ${escaped(kind)}, ${new Date(timestamp).toISOString()}</li>`,
    );
    return webPage({
      title: "Newest transactions",
      body: rows.length > 0 ? `<ul>${rows.join("")}</ul>` : "<p>There are none yet.</p>",
    });
  });
}
