// Tron: a full node under /wallet/, and lists of an address's transactions under /v1/accounts/.
import { keccak_256 } from "@noble/hashes/sha3.js";
import { z } from "zod";
import { FAUCET, word } from "../evm/genesis";
import { formatCoins, transferPage } from "../factsPage";
import { networkSchema } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import { type Call, type ServiceContext, Reply } from "../service";
import { webPage } from "../webPage";
import {
  TronBroadcastError,
  FREE_BANDWIDTH,
  type Log,
  PRICES,
  TOKEN_TERMS,
  type TronLedger,
  type TronTransaction,
} from "../tron/ledger";
import {
  type Address,
  jsonOf,
  makeTransaction,
  parseAddress,
  tronHex,
  tronText,
} from "../tron/transaction";

/**
 * In sun, of which a million make one TRX, so this is 1000 TRX.
 */
const WELCOME_SUN = "1000000000";
const WELCOME_TOKENS = "1000000000";

/**
 * Turns an address into the one form that the ledger uses. That's what lets the code below compare
 * addresses with `===`. Text that isn't an address makes the whole schema fail.
 */
const addressSchema = z.string().transform((text, context) => {
  const found = parseAddress(text);
  if (found) return found;
  context.addIssue("no Tron address");
  return z.NEVER;
});
const changeSchema = z.strictObject({
  welcomeCoins: z.boolean().optional(),
  /** How long before a transaction is listed, in seconds. */
  listingLag: z.number().nonnegative().optional(),
});
const pastSchema = z.strictObject({
  network: networkSchema,
  of: addressSchema,
  transfers: z.int().positive(),
});
const paySchema = z.strictObject({
  network: networkSchema,
  to: addressSchema,
  /** In sun, or in base units of USDT. */
  amount: z.string().regex(/^[1-9]\d*$/),
  token: z.literal("USDT").optional(),
});
const holdSchema = z.strictObject({ network: networkSchema, hold: z.boolean() });
const mineSchema = z.strictObject({ network: networkSchema });
const clockSchema = z.strictObject({ network: networkSchema, seconds: z.int().positive() });

/**
 * A contract call as clients describe it: the function's signature as text, and its encoded
 * arguments as plain hex without a "0x" or a selector. `callOf` joins the two.
 */
const triggerSchema = z.object({
  owner_address: addressSchema,
  contract_address: addressSchema,
  function_selector: z.string(),
  parameter: z
    .string()
    .regex(/^[0-9a-f]*$/i)
    .default(""),
  call_value: z.number().default(0),
  fee_limit: z.number().default(0),
});
/** A transaction whose bytes the client needs from the node, for example because the client changed the expiration. */
const unsignedSchema = z.object({
  raw_data: z.object({
    contract: z.tuple([
      z.object({
        type: z.enum(["TransferContract", "TriggerSmartContract"]),
        parameter: z.object({
          value: z.object({
            owner_address: addressSchema,
            to_address: addressSchema.optional(),
            contract_address: addressSchema.optional(),
            amount: z.int().default(0),
            call_value: z.int().default(0),
            data: z.string().default(""),
          }),
        }),
      }),
    ]),
    ref_block_bytes: z.string(),
    ref_block_hash: z.string(),
    expiration: z.int(),
    timestamp: z.int(),
    fee_limit: z.int().optional(),
    data: z.string().optional(),
  }),
});
const byValueSchema = z.object({ value: z.string() });
const byAddressSchema = z.object({ address: addressSchema });

/**
 * Tron's node returns messages as hex, so clients decode them before showing them.
 */
const textHex = (text: string) => Buffer.from(text).toString("hex");

/**
 * The keys are the first topic of a log, which identifies the event. Logs with any other first
 * topic are left out of the token list.
 */
const TOKEN_EVENTS: Record<string, string> = {
  "0xddf252ad1be2c89b69c2b068fc378daa952ba7f163c4a11628f55a4df523b3ef": "Transfer",
  "0x8c5be1e5ebec7d5bd14f71427d1e84f3dd0314c0f7b2291e5b200ac8c7c3b925": "Approval",
};

type Method = (ledger: TronLedger, given: unknown) => unknown;

const blockJson = ({ id, number, timestamp }: ReturnType<TronLedger["block"]>) => ({
  blockID: id,
  block_header: { raw_data: { number, timestamp } },
});

/**
 * The selector is the first four bytes of the signature's hash, which is eight hex digits. For
 * "transfer(address,uint256)" it's a9059cbb, and the encoded arguments follow directly.
 */
function callOf(given: unknown) {
  const { owner_address: owner, contract_address: to, ...call } = triggerSchema.parse(given);
  const selector = Buffer.from(keccak_256(Buffer.from(call.function_selector)));
  const data = `0x${selector.toString("hex").slice(0, 8)}${call.parameter}`;
  const amount = BigInt(call.call_value);
  const contract = { type: "TriggerSmartContract", owner, to, amount, data } as const;
  return { contract, feeLimit: call.fee_limit };
}

const parameters = {
  getTransactionFee: PRICES.bandwidth,
  getEnergyFee: PRICES.energy,
  getMemoFee: PRICES.memo,
};

/**
 * The keys are the last part of the path under /wallet/. Each method gets the request's body or
 * query unchecked and parses it itself, so a new method needs its own schema.
 */
const METHODS: Record<string, Method> = {
  getnowblock: (ledger) => blockJson(ledger.block()),
  // Returns the newest block, like `getnowblock`, whatever the request contains.
  getblock: (ledger) => blockJson(ledger.block()),
  getblockbynum: (ledger, given) =>
    blockJson(ledger.block(z.object({ num: z.int().nonnegative() }).parse(given).num)),
  getchainparameters: () => ({
    chainParameter: Object.entries(parameters).map(([key, value]) => ({ key, value })),
  }),
  async getaccount(ledger, given) {
    const holder = byAddressSchema.parse(given).address;
    const { balance, createdAt } = await ledger.account(holder);
    // An address that the chain has never seen gets an empty object, not an error or a zero
    // balance.
    if (createdAt === undefined) return {};
    return { address: tronHex(holder), balance: Number(balance), create_time: createdAt };
  },
  async getaccountresource(ledger, given) {
    const holder = byAddressSchema.parse(given).address;
    const { bandwidthUsed } = await ledger.account(holder);
    // Only the faucet has an energy limit, because it's the token's owner according to
    // `getcontract`, and an owner can cover part of the energy of its callers.
    return {
      freeNetUsed: bandwidthUsed,
      freeNetLimit: FREE_BANDWIDTH,
      ...(holder === FAUCET && { EnergyLimit: TOKEN_TERMS.ownerEnergy }),
    };
  },
  getcontract({ network: { token } }, given) {
    const contractAddress = parseAddress(byValueSchema.parse(given).value);
    // The token is the one contract known here. Both sides are in the parsed form, so the client
    // may write the address in any way that `parseAddress` understands.
    if (contractAddress !== token.address) return { Error: "Contract does not exist" };
    return {
      origin_address: tronHex(FAUCET),
      contract_address: tronHex(contractAddress),
      consume_user_resource_percent: TOKEN_TERMS.callerPercent,
      origin_energy_limit: TOKEN_TERMS.ownerLimit,
      name: token.name,
    };
  },
  // Only builds the transaction for the client to sign. Nothing is run or stored until it's
  // broadcast.
  triggersmartcontract(ledger, given) {
    const { contract, feeLimit } = callOf(given);
    return { result: { result: true }, transaction: jsonOf(ledger.make(contract, feeLimit)) };
  },
  async triggerconstantcontract(ledger, given) {
    const { contract, feeLimit } = callOf(given);
    // Runs the call without putting anything on the chain. A reverted call still has `result:
    // true`, so the message is what tells the client about the failure.
    const { isGood, output, energy } = await ledger.dryRun(contract);
    return {
      result: { result: true, ...(!isGood && { message: textHex("REVERT opcode executed") }) },
      energy_used: energy,
      constant_result: [output],
      transaction: { ...jsonOf(ledger.make(contract, feeLimit)), ret: [{}] },
    };
  },
  // Used here to get the bytes and the ID for a transaction that the client has edited. The
  // transaction is unsigned, so the answer is that permission is missing, and the rebuilt
  // transaction comes along with it.
  getsignweight(_, given) {
    const { raw_data: raw } = unsignedSchema.parse(given);
    const { type, parameter } = raw.contract[0];
    const { owner_address: owner, data, ...value } = parameter.value;
    // A coin transfer names its recipient in `to_address`, a contract call in `contract_address`.
    // Both are optional in the schema, so a request with neither has to be refused here.
    const to = value.to_address ?? value.contract_address;
    if (!to) throw new Reply(400, { Error: "The contract has no recipient" });
    // Everything that goes into the bytes comes from the request, including the block reference
    // and both times. A fresh value for any of them would give another ID than that of the
    // transaction the client means to sign.
    const made = makeTransaction(
      type === "TransferContract"
        ? { type, owner, to, amount: BigInt(value.amount) }
        : { type, owner, to, amount: BigInt(value.call_value), data: `0x${data}` },
      {
        refBlockBytes: raw.ref_block_bytes,
        refBlockHash: raw.ref_block_hash,
        expiration: raw.expiration,
        timestamp: raw.timestamp,
        feeLimit: raw.fee_limit,
        memo: raw.data,
      },
    );
    return {
      result: { code: "NOT_ENOUGH_PERMISSION" },
      transaction: { result: { result: true }, txid: made.txID, transaction: jsonOf(made) },
    };
  },
  async gettransactionbyid(ledger, given) {
    const found = await ledger.find(byValueSchema.parse(given).value);
    return found ? transactionJson(found) : {};
  },
  async gettransactioninfobyid(ledger, given) {
    const found = await ledger.find(byValueSchema.parse(given).value);
    // A pending transaction has no block or fee yet, so the answer is empty, as for an unknown
    // one. `gettransactionbyid` already returns it at that point, without a result.
    if (!found?.included) return {};
    const { block, fee, netUsage, netFee, energyUsage, result } = found.included;
    return {
      id: found.txID,
      // If there was no fee, the field is missing.
      ...(fee > 0 && { fee }),
      blockNumber: block.number,
      blockTimeStamp: block.timestamp,
      receipt: { net_usage: netUsage, net_fee: netFee, energy_usage_total: energyUsage, result },
    };
  },
  async broadcasttransaction(ledger, given) {
    const signed = z.object({
      txID: z.string(),
      raw_data_hex: z.string(),
      signature: z.tuple([z.string()]),
    });
    const { raw_data_hex: raw, signature, txID } = signed.parse(given);
    try {
      // The ledger gets the raw bytes and the signature. The `txID` from the request is only
      // repeated in the response.
      await ledger.send(raw, signature[0]);
      return { result: true, txid: txID };
    } catch (error) {
      // A refusal by the ledger is a normal answer with a code, as clients expect from a node.
      // Anything else is a real failure and is thrown on.
      if (!(error instanceof TronBroadcastError)) throw error;
      return { code: error.code, txid: txID, message: textHex(error.message) };
    }
  },
};

/**
 * Until a block includes the transaction, `ret` holds an empty object, which is how a client can
 * tell that there's no result yet.
 */
const transactionJson = (transaction: TronTransaction) => ({
  ...jsonOf(transaction),
  signature: [transaction.signature],
  ret: [transaction.included ? { contractRet: transaction.included.result } : {}],
});

/**
 * Lists what the holder sent or received directly, which includes calls to contracts. The
 * transactions must all be in a block already, since `included` is read without a check.
 */
function coinItems(transactions: readonly TronTransaction[], holder: Address) {
  return transactions
    .filter(({ contract }) => contract.owner === holder || contract.to === holder)
    .map((transaction) => ({
      ...transactionJson(transaction),
      blockNumber: transaction.included!.block.number,
      block_timestamp: transaction.included!.block.timestamp,
      net_usage: transaction.included!.netUsage,
    }));
}

function tokenItems(
  { network: { token } }: TronLedger,
  transactions: readonly TronTransaction[],
  holder: Address,
) {
  // A topic is 32 bytes long, and an address fills the last 20 of them, so the last 40 hex digits
  // are taken. A missing topic gives "0x", which equals no address.
  const party = (topic = ""): Address => `0x${topic.slice(-40)}`;
  // The first topic is the event, and the next two are its parties: sender and recipient of a
  // transfer, or owner and spender of an approval. The amount isn't indexed, so it's in the data.
  const itemOf = ({ txID, included }: TronTransaction, { topics, data }: Log) => ({
    transaction_id: txID,
    token_info: {
      symbol: token.symbol,
      address: tronText(token.address),
      decimals: token.decimals,
      name: token.name,
    },
    block_timestamp: included!.block.timestamp,
    from: tronText(party(topics[1])),
    to: tronText(party(topics[2])),
    type: TOKEN_EVENTS[topics[0] ?? ""],
    value: String(BigInt(data)),
  });
  // Works on logs, not transactions: one transaction can give several items or none. The holder
  // may be either party of the event.
  return transactions.flatMap((transaction) =>
    transaction
      .included!.logs.filter(({ topics: [event = "", ...parties] }) => {
        return TOKEN_EVENTS[event] && parties.some((topic) => party(topic) === holder);
      })
      .map((log) => itemOf(transaction, log)),
  );
}

/**
 * The script takes the part after the last "/" of the hash and asks for its facts. For
 * "/net/main/explorers/tron#/transaction/ab12", that's "/net/main/explorers/tron/facts/ab12".
 * Slashes at the end of the path are replaced, so that there's exactly one before "facts".
 */
const EXPLORER_PAGE = webPage({
  title: "Tron",
  body: `<pre id="facts"></pre><script>
fetch(location.pathname.replace(/\\/*$/, "/facts/") + location.hash.split("/").pop())
  .then((answer) => answer.text())
  .then((text) => { document.getElementById("facts").textContent = text; });
</script>`,
});

/**
 * The selector of `approve(address,uint256)`.
 */
const APPROVE = "0x095ea7b3";

function factsOf({ contract, included }: TronTransaction, { network: { token } }: TronLedger) {
  const data = "data" in contract ? contract.data : "";
  // Recognizes a token transfer by its selector, skips the 24 digits that pad the address, and
  // takes 40 digits for the recipient and 64 for the amount. If nothing matches, both are
  // undefined, and the page shows the contract's own recipient and its amount in TRX. An amount
  // ending in f4240 after zeros is 1,000,000 base units.
  const [, recipient, amount] = /^0xa9059cbb.{24}(.{40})(.{64})/.exec(data) ?? [];
  const result = included?.result;
  return {
    status: !result ? "pending" : result === "SUCCESS" ? "success" : `failed: ${result}`,
    block: included?.block.number,
    from: tronText(contract.owner),
    to: tronText(recipient ? `0x${recipient}` : contract.to),
    amount: amount
      ? formatCoins(BigInt(`0x${amount}`), token.decimals, token.symbol)
      : formatCoins(contract.amount, 6, "TRX"),
    fee: included ? formatCoins(BigInt(included.fee), 6, "TRX") : "pending",
  };
}

export function tron({ route, keep, tronLedger }: ServiceContext) {
  const settings = keep("tron", () => ({ welcomeCoins: true, listingLag: 0 }));
  const createNetwork = (name: "main" | "test") => {
    const ledger = tronLedger(name);
    /** Gives coins and tokens to an address that the chain has never seen, since it's probably a new user's. */
    const welcome = oneByOne(async (holder: Address) => {
      // This check runs inside the queue. Otherwise two requests at the same time, which wallets
      // often send for a new address, could both find it unseen and pay the gifts twice.
      if ((await ledger.account(holder)).createdAt !== undefined) return;
      await ledger.pay({ to: holder, amount: WELCOME_SUN });
      await ledger.pay({ to: holder, amount: WELCOME_TOKENS, token: true });
    });
    return { ledger, welcome };
  };
  // Each network has its own ledger and its own queue, so an address can be welcomed once on each.
  const networks = { main: createNetwork("main"), test: createNetwork("test") };
  const networkOf = ({ params }: Call) => networks[params.network === "main" ? "main" : "test"];

  const answer = async (call: Call, given: unknown) => {
    const { ledger, welcome } = networkOf(call);
    const name = call.params.method ?? "";
    // Looks only at the table's own keys, so a name such as "toString", which every object
    // inherits, gets a 404 too.
    if (!Object.hasOwn(METHODS, name)) return new Reply(404, { Error: `No method "${name}"` });
    // `getaccount` takes the holder as `address`, and calls that read tokens take it as `owner_address`.
    const holder =
      name === "getaccount"
        ? byAddressSchema.parse(given).address
        : name === "triggerconstantcontract" && triggerSchema.parse(given).owner_address;
    // Finishes before the method runs, so the first balance that a new user sees already includes
    // the gift.
    if (holder && settings.value.welcomeCoins) await welcome(holder);
    return METHODS[name]!(ledger, given);
  };
  route("POST /net/:network/tron/wallet/:method", (call) => answer(call, call.body ?? {}));
  route("GET /net/:network/tron/wallet/:method", (call) =>
    answer(call, Object.fromEntries(call.query)),
  );

  const listRoute = (path: string, itemsOf: (call: Call, holder: Address) => Promise<Item[]>) =>
    route(`GET /net/:network/tron/v1/accounts/:address/${path}`, async (call) => {
      const holder = parseAddress(call.params.address);
      if (!holder) return new Reply(400, { success: false, error: "Invalid address" });
      // Wallets also look up what an order's address has received. A gift would count as a payment, so an address that
      // already has transfers gets none.
      const hasPast = async () => (await itemsOf(call, holder)).length > 0;
      if (settings.value.welcomeCoins && !(await hasPast())) await networkOf(call).welcome(holder);
      const { listingLag } = settings.value;
      // With a lag of 30, blocks younger than 30 seconds stay hidden. Without a lag there's no
      // upper limit at all, rather than the current time, since `moveClock` can put the chain
      // ahead of the real clock.
      const newest = listingLag > 0 ? Date.now() - listingLag * 1000 : Infinity;
      const numberParam = (name: string, otherwise: number) =>
        Number(call.query.get(name) ?? otherwise);
      // The items are read again here, because the gift may have just added some.
      const items = (await itemsOf(call, holder)).filter(
        ({ block_timestamp: time }) =>
          time >= numberParam("min_timestamp", 0) && time <= numberParam("max_timestamp", newest),
      );
      // The fingerprint is an offset into the filtered items. With 45 items and the default limit,
      // the pages start at 0, 20 and 40, and the last one comes without a fingerprint, which ends
      // the client's loop.
      const start = numberParam("fingerprint", 0);
      const end = start + numberParam("limit", 20);
      const more = end < items.length ? { fingerprint: String(end) } : {};
      return { success: true, data: items.slice(start, end), meta: more };
    });
  type Item = { block_timestamp: number };
  listRoute("transactions", async (call, holder) =>
    coinItems(await networkOf(call).ledger.history(), holder),
  );
  listRoute("transactions/trc20", async (call, holder) => {
    const { ledger } = networkOf(call);
    const contract = call.query.get("contract_address");
    // Without a contract in the query, the token's events are listed. With another contract, the
    // list is empty and not an error.
    const includesToken = !contract || parseAddress(contract) === ledger.network.token.address;
    return includesToken ? tokenItems(ledger, await ledger.history(), holder) : [];
  });

  // The public explorer has the transaction's ID after the "#" of its URL, which only a script on the page can read.
  route("GET /net/:network/explorers/tron", () => EXPLORER_PAGE);
  route("GET /net/:network/explorers/tron/facts/:id", async (call) => {
    const { id = "" } = call.params;
    const { ledger } = networkOf(call);
    const found = await ledger.find(id);
    return transferPage(id, found && factsOf(found, ledger));
  });

  return {
    /** Sets whether new addresses get TRX and USDT, and how long before a transaction is listed. */
    change: (input: z.input<typeof changeSchema>) =>
      settings.set({ ...settings.value, ...changeSchema.parse(input) }),
    /**
     * Gives an address a history of received and sent transfers in TRX and USDT, along with approvals, which aren't
     * transfers.
     */
    async past(input: z.input<typeof pastSchema>) {
      const { network: name, of, transfers } = pastSchema.parse(input);
      const { ledger, welcome } = networks[name];
      // Comes first because the address needs coins and tokens for the transfers that it sends
      // below. This gift doesn't depend on `welcomeCoins`, but an address that the chain already
      // knows gets none and must have enough itself.
      await welcome(of);
      const other: Address = `0x${"5".repeat(40)}`;
      for (let index = 0; index < transfers; index += 1) {
        // The transfers repeat in groups of four: receive TRX, receive USDT, send TRX, send USDT.
        // So `transfers: 1` gives a single TRX receipt, and it takes at least four to get every
        // kind.
        const token = index % 2 > 0;
        // Every amount is different.
        const amount = String(1_000_000 + index);
        await ledger.pay(
          index % 4 > 1 ? { from: of, to: other, amount, token } : { to: of, amount, token },
        );
        // An approval follows the first transfer of each group: six transfers bring two approvals,
        // after index 0 and index 4. They come on top of the requested number.
        if (index % 4 > 0) continue;
        // The call's data is the selector, then the spender and the allowance as one word each.
        // The allowance is the index, so the first approval is for zero.
        const data = APPROVE + word(other) + word(index);
        await ledger.act({ from: of, to: ledger.network.token.address as Address, data });
      }
    },
    /** Pays from the faucet, even while blocks are held back. Resolves to the transaction's ID. */
    pay(input: z.input<typeof paySchema>) {
      // The token's name only says which kind of payment it is. The ledger takes a flag, and
      // leaving the name out means TRX.
      const { network: name, token, ...gift } = paySchema.parse(input);
      return networks[name].ledger.pay({ ...gift, token: token !== undefined });
    },
    /** While blocks are held back, transactions stay pending until `mine`. */
    holdBlocks(input: z.input<typeof holdSchema>) {
      const { network: name, hold } = holdSchema.parse(input);
      networks[name].ledger.holdBlocks(hold);
    },
    mine(input: z.input<typeof mineSchema> = {}) {
      return networks[mineSchema.parse(input).network].ledger.mine();
    },
    /** Moves the chain's clock ahead, for example past the deadline of a signed request. */
    moveClock(input: z.input<typeof clockSchema>) {
      const { network: name, seconds } = clockSchema.parse(input);
      networks[name].ledger.moveClock(seconds);
    },
  };
}
