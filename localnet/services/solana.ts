// A node of Solana, which also lists the transactions of an address.
import { base58 } from "@scure/base";
import { z } from "zod";
import { coins, transferPage } from "../factsPage";
import { answerRpc, method, NodeRefusal } from "../jsonRpc";
import { network } from "../mainOrTest";
import type { Desk } from "../service";
import { type Landed, RENT_EXEMPT_MINIMUM, type SolanaLedger } from "../solana/ledger";
import { feeOf, parsedFormOf, transferOf } from "../solana/programs";
import { readSolanaMessage } from "../solana/transaction";

const GENESIS = {
  main: "5eykt4UsFv8P8NJdTREpY1vzqKqZKvdpKuc147dw2N9d",
  test: "EtWTRABZaYq6iMfeYKouRu166VU2xqa1wcaWoxPkrZBG",
};

const isOfLength = (length: number) => (text: string) => {
  try {
    return base58.decode(text).length === length;
  } catch {
    return false;
  }
};
const address = z.string().refine(isOfLength(32), "Invalid param: WrongSize");
const signature = z.string().refine(isOfLength(64), "Invalid param: WrongSize");
const commitment = z.enum(["processed", "confirmed", "finalized"]).optional();
const options = z.object({ commitment }).optional();

const payOrder = z.strictObject({ network, to: address, lamports: z.string().regex(/^[1-9]\d*$/) });
const pastOrder = z.strictObject({ network, of: address, transfers: z.int().positive() });
const countOrder = z.strictObject({ network, count: z.int().min(1).default(1) });
const changeOrder = z.strictObject({ network, welcomeCoins: z.boolean() });

const transactionOf = (
  { signature: id, slot, time, fee, accounts, instructions }: Landed,
  isParsed: boolean,
) => ({
  slot,
  blockTime: time,
  meta: { err: null, fee: Number(fee), innerInstructions: [] },
  transaction: {
    signatures: [id],
    message: {
      accountKeys: accounts,
      instructions: instructions.map((instruction) =>
        isParsed
          ? parsedFormOf(instruction)
          : {
              programIdIndex: accounts.indexOf(instruction.program),
              accounts: instruction.accounts.map((account) => accounts.indexOf(account)),
              data: base58.encode(instruction.data),
            },
      ),
    },
  },
  version: "legacy",
});

function methodsOf(ledger: SolanaLedger, genesis: string) {
  /** Some answers come with the slot that they are about. */
  const withContext = (value: unknown) => ({ context: { slot: ledger.slot() }, value });
  return {
    getGenesisHash: () => genesis,
    getBalance: method(z.tuple([address, options]), ([holder]) =>
      withContext(Number(ledger.balance(holder))),
    ),
    getLatestBlockhash: () => withContext(ledger.latestBlockhash()),
    getBlockHeight: method(z.tuple([options]), ([wanted]) =>
      ledger.height(wanted?.commitment !== "confirmed" && wanted?.commitment !== "processed"),
    ),
    getMinimumBalanceForRentExemption: method(
      z.tuple([z.int().nonnegative(), options]),
      // Of an account without data; each byte of data costs more.
      ([bytes]) => Number(RENT_EXEMPT_MINIMUM) + bytes * 6960,
    ),
    getFeeForMessage: method(z.tuple([z.base64(), options]), ([text]) => {
      const { blockhash, instructions } = readSolanaMessage(text);
      return withContext(ledger.isFresh(blockhash) ? Number(feeOf(instructions)) : null);
    }),
    sendTransaction: method(
      z.tuple([z.base64(), z.object({ encoding: z.literal("base64") })]),
      ([text]) => ledger.send(text),
    ),
    getSignatureStatuses: method(
      z.tuple([z.array(signature).max(256), z.object({}).optional()]),
      ([signatures]) =>
        withContext(
          signatures.map((id) => {
            const landed = ledger.find(id);
            if (!landed) return null;
            const { slot } = landed;
            return { slot, err: null, confirmations: null, confirmationStatus: "finalized" };
          }),
        ),
    ),
    getTransaction: method(
      z.tuple([
        signature,
        z.object({
          encoding: z.enum(["json", "jsonParsed"]),
          maxSupportedTransactionVersion: z.literal(0).optional(),
          commitment,
        }),
      ]),
      ([id, { encoding }]) => {
        const landed = ledger.find(id);
        return landed ? transactionOf(landed, encoding === "jsonParsed") : null;
      },
    ),
    getSignaturesForAddress: method(
      z.tuple([
        address,
        z.object({
          limit: z.int().min(1).max(1000).default(1000),
          before: signature.optional(),
          commitment,
        }),
      ]),
      ([holder, { limit, before }]) => {
        // Whoever looks at his past first holds coins, too.
        ledger.balance(holder);
        const history = ledger.historyOf(holder);
        const first = before ? history.findIndex((landed) => landed.signature === before) + 1 : 0;
        if (before && first === 0) throw new NodeRefusal(-32602, "Invalid param: before");
        return history.slice(first, first + limit).map((landed) => ({
          signature: landed.signature,
          slot: landed.slot,
          blockTime: landed.time,
          err: null,
          memo: null,
          confirmationStatus: "finalized",
        }));
      },
    ),
  };
}

export function solana({ route, solanaLedger }: Desk) {
  const ledgers = { main: solanaLedger("main"), test: solanaLedger("test") };
  for (const net of ["main", "test"] as const) {
    const methods = methodsOf(ledgers[net], GENESIS[net]);
    route(`POST /net/${net}/solana`, (call) => answerRpc(call, methods));
    route(`GET /net/${net}/explorers/solana/tx/:id`, ({ params }) => {
      const landed = ledgers[net].find(params.id ?? "");
      const [transfer] = landed?.instructions.flatMap((one) => transferOf(one) ?? []) ?? [];
      const facts = landed && {
        status: "success",
        block: landed.slot,
        from: transfer?.source ?? landed.accounts[0]!,
        to: transfer?.destination ?? "none",
        amount: coins(transfer?.lamports ?? 0n, 9, "SOL"),
        fee: coins(landed.fee, 9, "SOL"),
      };
      return transferPage(params.id ?? "", facts);
    });
  }

  return {
    /** Pays from nowhere. */
    pay(order: z.input<typeof payOrder>) {
      const { network: net, to, lamports } = payOrder.parse(order);
      ledgers[net].give(to, lamports);
    },
    /** Gives an address a history, received and sent. Each amount is another one. */
    past(order: z.input<typeof pastOrder>) {
      const { network: net, of, transfers } = pastOrder.parse(order);
      ledgers[net].balance(of);
      for (let at = 0; at < transfers; at += 1) {
        const lamports = String(1_000_000 + at);
        if (at % 2 === 0) ledgers[net].give(of, lamports);
        else ledgers[net].passOn(of, lamports);
      }
    },
    /** Lets so many blocks go by. After 150 of them a signed transfer can no longer land. */
    mine(order: z.input<typeof countOrder> = {}) {
      const { network: net, count } = countOrder.parse(order);
      ledgers[net].pass(count);
    },
    /** The next transactions are taken and forgotten, as happens when the chain is busy. */
    lose(order: z.input<typeof countOrder> = {}) {
      const { network: net, count } = countOrder.parse(order);
      ledgers[net].lose(count);
    },
    /** Whether new addresses hold coins. */
    change(order: z.input<typeof changeOrder>) {
      const { network: net, ...change } = changeOrder.parse(order);
      ledgers[net].change(change);
    },
  };
}
