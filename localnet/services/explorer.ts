import { factsPage } from "../factsPage";
import { networkNamed } from "../mainChain/networks";
import type { Desk } from "../service";

/** Where "View on Explorer" leads. */
export function explorer({ route, mainChain }: Desk) {
  route("GET /net/:network/explorer/tx/:txid", ({ params }) => {
    const txid = (params.txid ?? "").replace(/^0x/, "");
    const tx = mainChain(networkNamed(params.network)).read().transactions.get(txid);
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
  });
}
