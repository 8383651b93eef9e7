// The node's API for current accounts: it derives them from their recovery phrase, reads them, and creates, signs, and
// sends their transactions.
import { answerRpc, type Method } from "../jsonRpc";
import type { Ledger } from "../mainChain/ledger";
import { findNetwork } from "../mainChain/networks";
import { accountMethods } from "../mainChain/node/accountMethods";
import { paymentMethods } from "../mainChain/node/paymentMethods";
import { tokenMethods } from "../mainChain/node/tokenMethods";
import { type ServiceContext, Reply } from "../service";

const methodsOf = (ledger: Ledger): Record<string, Method> => ({
  ...accountMethods(ledger),
  ...paymentMethods(ledger),
  ...tokenMethods(ledger),
});

export function node({ route, mainChain }: ServiceContext) {
  route("POST /net/:network/node/v1", (call) => {
    // Any key will do, since it only identifies the app.
    if (!call.headers["x-api-key"]) return new Reply(401, { error: "X-API-Key is missing." });
    return answerRpc(call, methodsOf(mainChain(findNetwork(call.params.network))));
  });
}
