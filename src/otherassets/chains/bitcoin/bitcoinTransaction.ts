// Turns selected outputs into a signed transfer, with P2WPKH inputs only. A transfer that differs from the selection in
// any input, output, or satoshi is never returned, and the key's bytes are always wiped.
import { bytesToHex, hexToBytes } from "@noble/hashes/utils.js";
import { Address, getAddress, OutScript, Transaction } from "@scure/btc-signer";
import {
  BITCOIN_MAX_FEE_RATE,
  BITCOIN_MAX_INPUTS,
  BITCOIN_MIN_RELAY_FEE_RATE,
  type BitcoinNet,
  bitcoinNetworkFor,
  type BitcoinScriptType,
  validateBitcoinAddress,
} from "@/base/addresses/bitcoinAddress";
import type { SelectedCoins } from "../coinSelection";
import { checkCoins, isSameBytes, withKey } from "../signingChecks";
import { outpointOf, sumOf } from "../unspentOutputs";
import {
  bitcoinDustLimit,
  bitcoinFeeFor,
  bitcoinOpReturnOutputVb,
  bitcoinOpReturnScript,
  estimateBitcoinVsize,
} from "./bitcoinFees";

/** Tells the network that a transfer with a higher fee may replace this one (BIP-125). */
export const BITCOIN_RBF_SEQUENCE = 0xfffffffd;
/**
 * The highest sequence number, which doesn't signal that the transfer may be replaced.
 */
export const BITCOIN_FINAL_SEQUENCE = 0xffffffff;

export type BitcoinTransfer = {
  net: BitcoinNet;
  /** The wallet's own address. The change goes back to it. */
  from: string;
  to: string;
  selection: SelectedCoins;
  /** Data for a separate output that pays no one. */
  opReturn?: Uint8Array;
  /**
   * Has an effect only with `opReturn`. By default the data comes before the change.
   */
  opReturnAfterChange?: boolean;
  /** Whether a transfer with a higher fee may replace this one. True by default. */
  rbf?: boolean;
};

type SignedBitcoinTransfer = {
  txid: string;
  hex: string;
  vsize: number;
  fee: bigint;
  /** The outputs that it spends, each as "txid:index". */
  outpoints: string[];
};

type Output = { script: Uint8Array; amount: bigint };
/**
 * What the signed bytes must contain, in this order. `checkSigned` compares them with it after
 * signing.
 */
type Plan = { outpoints: string[]; sequence: number; outputs: Output[]; fee: bigint };

/**
 * Also passed to `checkCoins` and `withKey`, so that their failures have the same prefix.
 */
const makeError = (reason: string) => new Error(`Bitcoin transfer check failed: ${reason}`);

function checkFee(
  { inputs, change, fee, vsize }: SelectedCoins,
  recipientType: BitcoinScriptType,
  opReturn: Uint8Array | undefined,
): number {
  // Change of zero has no output, so it mustn't add to the size. `outputsOf` uses the same
  // condition, and the two must agree.
  const outputs: BitcoinScriptType[] = change > 0n ? [recipientType, "p2wpkh"] : [recipientType];
  const dataSize = opReturn ? bitcoinOpReturnOutputVb(opReturn) : 0;
  const estimate = estimateBitcoinVsize(inputs.length, outputs) + dataSize;
  // The size in the selection must be the one that follows from these inputs and outputs. This
  // catches data that was added after the selection: a 14-byte memo turns 209 into 234.
  if (vsize !== estimate) throw makeError("vsize estimate");
  const lowest = bitcoinFeeFor(estimate, BITCOIN_MIN_RELAY_FEE_RATE);
  const highest = bitcoinFeeFor(estimate, BITCOIN_MAX_FEE_RATE);
  // Limits the fee from both sides: too low and nodes wouldn't relay the transfer, too high and
  // the sender would lose money to a wrong number.
  if (fee < lowest || fee > highest) throw makeError("fee rate out of bounds");
  return estimate;
}

/**
 * The payment is always the first output. Data and change follow in the order that the transfer
 * asks for.
 */
function outputsOf(transfer: BitcoinTransfer, to: string): Output[] {
  const { net, from, selection, opReturn, opReturnAfterChange } = transfer;
  const pay = (address: string, amount: bigint): Output => ({
    script: OutScript.encode(Address(bitcoinNetworkFor(net)).decode(address)),
    amount,
  });
  let payment: Output;
  try {
    payment = pay(to, selection.amount);
  } catch {
    // A taproot address can contain an invalid key.
    throw makeError("recipient address");
  }
  // The data output is worth 0, because whatever it held could never be spent.
  const data = opReturn ? [{ script: bitcoinOpReturnScript(opReturn), amount: 0n }] : [];
  const change = selection.change > 0n ? [pay(from, selection.change)] : [];
  const rest = opReturnAfterChange ? [...change, ...data] : [...data, ...change];
  return [payment, ...rest];
}

const listOf = <T>(length: number, itemAt: (index: number) => T) =>
  Array.from({ length }, (_, index) => itemAt(index));

const inputsOf = (signed: Transaction) =>
  listOf(signed.inputsLength, (index) => signed.getInput(index));

const outpointsOf = (inputs: ReturnType<typeof inputsOf>) =>
  inputs.map(({ txid, index }) => outpointOf({ txid: bytesToHex(txid!), vout: index! }));

/**
 * Data outputs have no address type, so parsing must allow unknown outputs even if this transfer
 * has none.
 */
const parseRawTransaction = (hex: string) =>
  Transaction.fromRaw(hexToBytes(hex), { allowUnknownOutputs: true });

/** The outpoints that a signed transfer spends. */
export const bitcoinOutpointsOf = (hex: string): string[] =>
  outpointsOf(inputsOf(parseRawTransaction(hex)));

/** Parses the signed bytes as the network will, and compares them with the plan. */
function checkSigned({ hex, txid }: SignedBitcoinTransfer, plan: Plan, spent: bigint) {
  const signed = parseRawTransaction(hex);
  if (signed.id !== txid) throw makeError("txid");
  // An input without a witness wasn't signed, and a different sequence number would change whether
  // the transfer can be replaced.
  const inputs = inputsOf(signed);
  if (
    inputs.some((input) => input.sequence !== plan.sequence || !input.finalScriptWitness?.length)
  ) {
    throw makeError("input witness");
  }
  // Joined in order, so swapped inputs fail as well as missing or extra ones.
  if (outpointsOf(inputs).join() !== plan.outpoints.join()) throw makeError("inputs changed");
  const outputs = listOf(signed.outputsLength, (index) => signed.getOutput(index));
  // Needed because the comparison below walks only the planned outputs and wouldn't notice an
  // extra one.
  if (outputs.length !== plan.outputs.length) throw makeError("output count");
  const isAsPlanned = plan.outputs.every(
    ({ script, amount }, index) =>
      outputs[index]!.amount === amount && isSameBytes(outputs[index]!.script, script),
  );
  if (!isAsPlanned) throw makeError("output mismatch");
  // The bytes don't contain the values of the inputs, so `spent` comes from the selection. For
  // inputs of 120000 and outputs of 90000 and 29582, the fee must be 418.
  const paid = outputs.reduce((sum, { amount }) => sum + amount!, 0n);
  if (spent - paid !== plan.fee) throw makeError("fee changed");
}

/** `privateKey`: 64 hexadecimal digits, with or without "0x". */
export function buildAndSignBitcoinTransfer(
  transfer: BitcoinTransfer,
  privateKey: string,
): SignedBitcoinTransfer {
  const { net, from, selection, opReturn, rbf = true } = transfer;
  const { inputs, fee } = selection;
  const recipient = validateBitcoinAddress(transfer.to, net);
  if (!recipient.ok) throw makeError("recipient address");
  // Runs before the key is touched, so a bad selection never gets as far as signing. The outpoints
  // come back in the order of the inputs, which `checkSigned` relies on.
  const outpoints = checkCoins(
    selection,
    {
      maxInputs: BITCOIN_MAX_INPUTS,
      smallestAmount: bitcoinDustLimit(recipient.type),
      smallestChange: bitcoinDustLimit("p2wpkh"),
    },
    makeError,
  );
  const vsize = checkFee(selection, recipient.type, opReturn);

  // The key's bytes are available only inside this callback, so everything that needs them happens
  // here and only the signed result leaves.
  return withKey(privateKey, makeError, (key) => {
    const network = bitcoinNetworkFor(net);
    // Derives the address from the key and compares the text exactly, so `from` must be in
    // lowercase. A key for another address couldn't spend these inputs.
    if (getAddress("wpkh", key, network) !== from) {
      throw makeError("private key does not match the sender");
    }
    // The script of the outputs being spent. All of them pay to `from`, so one script serves every
    // input. It's needed for signing because a witness signature also covers the amount and the
    // script.
    const script = OutScript.encode(Address(network).decode(from));
    const sequence = rbf ? BITCOIN_RBF_SEQUENCE : BITCOIN_FINAL_SEQUENCE;
    // Built once and used both for the transaction and for the plan that it's checked against.
    const outputs = outputsOf(transfer, recipient.address);

    const tx = new Transaction({ version: 2, lockTime: 0, allowUnknownOutputs: !!opReturn });
    for (const { txid, vout: index, value: amount } of inputs) {
      tx.addInput({ txid, index, sequence, witnessUtxo: { script, amount } });
    }
    for (const output of outputs) tx.addOutput(output);
    // `sign` returns how many inputs it signed, so a lower number means that some were skipped.
    if (tx.sign(key) !== inputs.length) throw makeError("not every input was signed");
    // Must come before the size, ID, and bytes are read, since it turns the signatures into the
    // final witnesses.
    tx.finalize();
    if (tx.fee !== fee) throw makeError("fee changed");
    // Signatures vary slightly in length, so the real size may be below the estimate. Above it,
    // the fee would pay a lower rate than the one that was chosen.
    if (tx.vsize > vsize) throw makeError("vsize above estimate");
    if (fee < bitcoinFeeFor(tx.vsize, BITCOIN_MIN_RELAY_FEE_RATE)) {
      throw makeError("fee below relay floor");
    }
    const signed = { txid: tx.id, hex: tx.hex, vsize: tx.vsize, fee: tx.fee, outpoints };
    const spent = sumOf(inputs);
    // The last step before returning: it reads the finished bytes again and doesn't rely on the
    // state of `tx`.
    checkSigned(signed, { outpoints, sequence, outputs, fee }, spent);
    return signed;
  });
}
