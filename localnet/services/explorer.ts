import { networkNamed } from "../mainChain/networks";
import { type Desk, Reply } from "../service";

const plain = { "content-type": "text/plain; charset=utf-8" };

/** Where "View on Explorer" leads: what everybody can see of a transaction, as plain text. */
export function explorer({ route, mainChain }: Desk) {
  route("GET /net/:network/explorer/tx/:txid", ({ params }) => {
    const txid = (params.txid ?? "").replace(/^0x/, "");
    const tx = mainChain(networkNamed(params.network)).read().transactions.get(txid);
    if (!tx) return new Reply(404, "The chain knows no such transaction.", plain);
    const facts = {
      Transaction: txid,
      Type: tx.kind,
      Block: tx.height ?? "none yet",
      Time: new Date(tx.timestamp).toISOString(),
      Inputs: tx.inputs.length,
      Outputs: tx.outputs.length,
    };
    const lines = Object.entries(facts).map(([name, value]) => `${name.padEnd(12)} ${value}`);
    return new Reply(200, lines.join("\n"), plain);
  });
}
