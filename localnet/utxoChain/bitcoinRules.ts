/*
 * Supplies the UTXO ledger with what is particular to Bitcoin: decoding transactions, turning
 * addresses into scripts, and deciding what a node would reject. The ledger first calls `read` and
 * resolves the inputs to the outputs they spend, then passes those to `check`, which decodes the
 * hex again to verify the signatures. Rejections are `BroadcastError`s whose message is JSON with
 * a code and a text. Nothing here keeps state; the fee rate is asked for at each check.
 */
import { secp256k1 } from "@noble/curves/secp256k1.js";
import { ripemd160 } from "@noble/hashes/legacy.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, hexToBytes } from "@noble/hashes/utils.js";
import { Address, NETWORK, OutScript, TEST_NETWORK, Transaction } from "@scure/btc-signer";
import { type ChainRules, type Output, type RawTransaction, BroadcastError } from "./ledger";

const NETS = { main: NETWORK, test: TEST_NETWORK };
export type BitcoinNetwork = keyof typeof NETS;

/** The minimum value of an output, by the start of its script. Other scripts contain data and have no minimum. */
const DUST: [RegExp, bigint][] = [
  [/^0014/, 294n],
  [/^76a914/, 546n],
  [/^a914/, 540n],
  [/^(0020|5120)/, 330n],
];

/**
 * Unusual output scripts, such as those that carry data, must not make decoding fail, so the
 * library's script checks are off. Whatever it still throws becomes the one decoding error.
 */
const parse = (hex: string) => {
  try {
    return Transaction.fromRaw(hexToBytes(hex), {
      allowUnknownOutputs: true,
      disableScriptCheck: true,
    });
  } catch {
    throw new BroadcastError(
      '{"code":-22,"message":"TX decode failed. Make sure the tx has at least one input."}',
    );
  }
};

const nodeError = (message: string, code = -26) =>
  new BroadcastError(JSON.stringify({ code, message }));

/** Only P2WPKH outputs can be spent here: the key whose hash is in the script must have signed. */
function checkSignature(tx: Transaction, index: number, { script, value }: Output) {
  const [signature, publicKey, ...more] = tx.getInput(index).finalScriptWitness ?? [];
  // The witness must be exactly a signature and a public key, and the script must be 0014 followed
  // by the key's hash (SHA-256, then RIPEMD-160).
  const isKeyOfScript =
    publicKey && more.length === 0 && script === `0014${bytesToHex(ripemd160(sha256(publicKey)))}`;
  // The last byte of the signature is its hash type. It selects what the digest covers and isn't
  // part of the DER encoding, so it's cut off before verifying.
  const hashType = signature?.at(-1);
  if (isKeyOfScript && signature && hashType !== undefined) {
    // For a P2WPKH output, the signed digest uses the P2PKH script with the same key hash, not the
    // output's own script. It also covers the value, so a signature made for another amount fails.
    const signedScript = hexToBytes(`76a914${script.slice(4)}88ac`);
    const digest = tx.preimageWitnessV0(index, signedScript, hashType, value);
    // The digest is already hashed, so the library must not hash it again.
    const options = { prehash: false, format: "der" } as const;
    if (secp256k1.verify(signature.slice(0, -1), digest, publicKey, options)) return;
  }
  throw nodeError(
    "mandatory-script-verify-flag-failed (Script evaluated without error but finished with a false/empty top stack element)",
  );
}

/**
 * `spent` must list the outputs in the order of the transaction's inputs, since signatures are
 * matched to them by index.
 */
function check({ hex, size, outputs }: RawTransaction, spent: Output[], minFeeRate: number) {
  const tx = parse(hex);
  const sumOf = (list: Output[]) => list.reduce((sum, { value }) => sum + value, 0n);
  const fee = sumOf(spent) - sumOf(outputs);
  if (fee < 0n) throw nodeError("bad-txns-in-belowout");
  // Rounded up, so a fractional rate is never undercut: 141 virtual bytes at 1.5 need 212
  // satoshis, and 211 are rejected.
  const least = Math.ceil(size * minFeeRate);
  if (fee < BigInt(least)) throw nodeError(`min relay fee not met, ${fee} < ${least}`);
  // The minimum itself is allowed: a P2WPKH output of 294 passes and one of 293 is dust.
  const isDust = outputs.some(({ script, value }) =>
    DUST.some(([kind, least]) => kind.test(script) && value < least),
  );
  if (isDust) throw nodeError("dust");
  spent.forEach((output, index) => checkSignature(tx, index, output));
}

/** `minFeeRate` returns the lowest accepted fee rate, in satoshis per virtual byte. */
export const bitcoinRules = (
  network: BitcoinNetwork,
  minFeeRate: (network: BitcoinNetwork) => number,
): ChainRules => ({
  name: `bitcoin-${network}`,
  firstHeight: 800_000,
  // The ledger calls this when a transaction is sent and again when it applies the journal entry,
  // so the result must depend on the hex alone.
  read(hex) {
    const tx = parse(hex);
    return {
      txid: tx.id,
      hex,
      size: tx.vsize,
      inputs: Array.from({ length: tx.inputsLength }, (_, inputIndex) => {
        const { txid, index } = tx.getInput(inputIndex);
        return { txid: bytesToHex(txid!), vout: index! };
      }),
      outputs: Array.from({ length: tx.outputsLength }, (_, index) => {
        const { script, amount } = tx.getOutput(index);
        return { script: bytesToHex(script!), value: amount! };
      }),
    };
  },
  // Decoding throws for malformed addresses and for those of the other network, and both become
  // undefined.
  scriptOf(address) {
    try {
      return bytesToHex(OutScript.encode(Address(NETS[network]).decode(address)));
    } catch {
      return undefined;
    }
  },
  check: (transaction, spent) => check(transaction, spent, minFeeRate(network)),
  alreadyMined: '{"code":-27,"message":"Transaction already in block chain"}',
  alreadyWaiting: '{"code":-26,"message":"txn-already-in-mempool"}',
  inputsMissing: '{"code":-25,"message":"bad-txns-inputs-missingorspent"}',
  inputsTaken: '{"code":-26,"message":"txn-mempool-conflict"}',
  replacementRate: 1n,
  faucet: `0014${"fa".repeat(20)}`,
  welcome: [2_000_000n, 1_000_000n, 500_000n],
});

/**
 * The reverse of `scriptOf`. Scripts that have no address form, such as data outputs, give
 * undefined.
 */
export function bitcoinAddressOf(network: BitcoinNetwork, script: string): string | undefined {
  try {
    return Address(NETS[network]).encode(OutScript.decode(hexToBytes(script)));
  } catch {
    return undefined;
  }
}
