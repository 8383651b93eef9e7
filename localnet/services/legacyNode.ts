// The single-account API, for legacy accounts. Their private key is sent along with each payment.
import { validateMnemonic } from "@scure/bip39";
import { wordlist } from "@scure/bip39/wordlists/english.js";
import { z } from "zod";
import { answerRpc, method } from "../jsonRpc";
import { addressFor, fingerprintOf, longAddress, shortAddress } from "../mainChain/addresses";
import { accountStatus } from "../mainChain/balances";
import { checkDeviceKey } from "../mainChain/deviceKeys";
import { draftPayment } from "../mainChain/drafts";
import { amountSchema, ownerAt, positiveAmountSchema, phraseSchema } from "../mainChain/schemas";
import { historyPage, historyRow } from "../mainChain/history";
import { legacyPrivateKey, publicKeyOf, viewSeeds } from "../mainChain/keys";
import type { Ledger, Transaction } from "../mainChain/ledger";
import { findNetwork } from "../mainChain/networks";
import { ERROR_CODES, ChainError } from "../mainChain/chainError";
import { sign, txidOf } from "../mainChain/transaction";
import type { ServiceContext } from "../service";

const privateKeySchema = z
  .string()
  .regex(/^(0x)?[0-9a-fA-F]{264}$/, "A private key has 264 hexadecimal digits.")
  .transform((key) => key.toLowerCase().replace(/^0x/, ""));
const appIdSchema = z.string();
const userSchema = z.object({
  appID: appIdSchema,
  userID: z.string(),
  requestSignature: z.string(),
});

/** Wallets recognize exactly this message and show their own for it. */
const INSUFFICIENT = "Insufficient spendable balance.";
const shortOfCoins = new Set([ERROR_CODES.noKelvForFee, ERROR_CODES.tooLittle, ERROR_CODES.locked]);

function accountOf(ledger: Ledger, key: string) {
  const publicKey = publicKeyOf(key);
  const address = addressFor("legacy", publicKey);
  const short = shortAddress(ledger.network, address);
  const { valueRootSeed, serialNumberRootSeed } = viewSeeds(publicKey);
  return {
    shortAddress: short,
    kelvAddress: longAddress(address),
    fingerprint: fingerprintOf(short),
    privateKey: key,
    spendKey: key.slice(0, 128),
    viewKey: valueRootSeed,
    serialNumberKey: serialNumberRootSeed,
  };
}

function transactionOf(ledger: Ledger, owner: string, tx: Transaction) {
  const { txid, fee, txType, blockHeight, timestamp, ...row } = historyRow(ledger, owner, tx);
  return {
    tx: { txid, fee, type: txType, blockHeight, timestamp },
    txStat: { userSentAmount: row.sendAmount, userReceivedAmount: row.recvAmount },
  };
}

function methodsOf(ledger: Ledger) {
  /** A user's ID is the fingerprint of their address. */
  const requireOwner = (id: string): string => {
    const { owners, holders } = ledger.read();
    const owner = owners.get(id);
    if (!owner || holders.get(owner)?.registeredAt === undefined) {
      throw new ChainError("unknownAccount", "The node doesn't know this account.");
    }
    return owner;
  };

  return {
    kelvsn_userOnboarding: method(
      z.object({
        appID: appIdSchema,
        privateKey: privateKeySchema,
        storePrivateKey: z.literal(false),
      }),
      (params) => {
        const account = accountOf(ledger, params.privateKey);
        ledger.register(account.shortAddress);
        return { userID: account.fingerprint, account };
      },
    ),

    kelvsn_accountGenerateFromMnemonic: method(
      z.object({
        mnemonic: phraseSchema,
        sequenceNumbers: z.array(z.int().nonnegative()).min(1),
        verbose: z.boolean(),
      }),
      ({ mnemonic, sequenceNumbers }) => {
        if (mnemonic.length !== 24 || !validateMnemonic(mnemonic.join(" "), wordlist)) {
          throw new ChainError("invalid", "This is no recovery phrase of legacy accounts.");
        }
        return sequenceNumbers.map((sequenceNumber) => ({
          sequenceNumber,
          account: accountOf(ledger, legacyPrivateKey(mnemonic, sequenceNumber)),
        }));
      },
    ),

    kelvsn_userStatus: method(userSchema, ({ userID }) =>
      accountStatus(ledger, requireOwner(userID)),
    ),

    kelvsn_accountStatus: method(
      z.object({ fingerprint: z.string(), requestSignature: z.string() }),
      ({ fingerprint }) => accountStatus(ledger, requireOwner(fingerprint)),
    ),

    kelvsn_userTransferToSingleRecipient: method(
      userSchema.extend({
        privateKey: privateKeySchema,
        recipient: z.string(),
        recipientType: z.literal("short-address"),
        amount: positiveAmountSchema,
        fee: amountSchema,
        memo: z.string().optional(),
      }),
      (params) => {
        const { amount, fee, memo } = params;
        const owner = requireOwner(params.userID);
        const text = JSON.stringify(
          draftPayment(ledger, owner, {
            recipients: [
              {
                to: ownerAt(ledger, params.recipient),
                amount,
              },
            ],
            fee,
            memo,
            policy: { mode: "auto" },
          }),
        );
        const signed = sign(text, publicKeyOf(params.privateKey), params.privateKey);
        const { txid, timestamp } = ledger.send(signed, txidOf(text));
        return { txHash: txid, timestamp };
      },
    ),

    kelvsn_userTransactionHistory: method(
      userSchema.extend({
        pivotBlockHeight: z.int(),
        countThreshold: z.int().positive(),
        transactionType: z.literal("any"),
        accountName: z.string().optional(),
      }),
      ({ userID, pivotBlockHeight, countThreshold }) => {
        const owner = requireOwner(userID);
        const rows = ledger.historyOf(owner);
        const page = historyPage(ledger, rows, pivotBlockHeight, countThreshold);
        return {
          ...page,
          transactions: page.transactions.map((tx) => transactionOf(ledger, owner, tx)),
        };
      },
    ),

    kelvsn_userTransactionView: method(
      userSchema.extend({ txid: z.string() }),
      ({ userID, txid }) => {
        const owner = requireOwner(userID);
        const tx = ledger.historyOf(owner).find((seen) => seen.txid === txid);
        if (!tx) throw new ChainError("unknownTransaction", "The account has no such transaction.");
        return transactionOf(ledger, owner, tx);
      },
    ),
  };
}

export function legacyNode({ route, mainChain }: ServiceContext) {
  for (const door of ["legacy", "node"]) {
    route(`POST /net/:network/${door}/v1/single-account`, (call) => {
      const network = findNetwork(call.params.network);
      checkDeviceKey(call, network);
      const reply = answerRpc(call, methodsOf(mainChain(network)), (code) =>
        code === ERROR_CODES.invalid || code === ERROR_CODES.unknownMethod ? 400 : 500,
      );
      const { error } = (reply.body ?? {}) as { error?: { code: number; message: string } };
      if (error && shortOfCoins.has(error.code)) error.message = INSUFFICIENT;
      return reply;
    });
  }
}
