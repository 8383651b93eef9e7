// Turns selected outputs into a signed transfer from the wallet's transparent address. A transfer that differs from the
// selection in any input, output, or zatoshi is never returned, and the key's bytes are always wiped.
import { secp256k1 } from "@noble/curves/secp256k1.js";
import { bytesToHex, concatBytes, hexToBytes } from "@noble/hashes/utils.js";
import {
  decodeZcashAddress,
  isZcashTexAddress,
  ZCASH_DUST_ZATS,
  ZCASH_EXPIRY_DELTA,
  ZCASH_FINAL_SEQUENCE,
  ZCASH_MAX_INPUTS,
  zcashAddressIssue,
  type ZcashDecodedAddress,
  type ZcashNet,
  zcashP2pkhAddress,
} from "@/base/addresses/zcashAddress";
import type { SelectedCoins } from "../coinSelection";
import { checkCoins, isSameBytes, withKey } from "../signingChecks";
import { sumOf } from "../unspentOutputs";
import {
  parseZcashTransaction,
  serializeZcashTransaction,
  SIGHASH_ALL,
  type ZcashOutput,
  zcashSignatureDigests,
  type ZcashTransaction,
  zcashTxid,
} from "./transactionV5";
import { zcashOpReturnScript, zcashZip317FeeZats } from "./zcashCoins";

/** Change that's too small for an output is added to the fee. It's always less than this. */
const FEE_MARGIN = 10_000n;

export type ZcashTransfer = {
  net: ZcashNet;
  /** The wallet's own address. The change goes back to it. */
  from: string;
  to: string;
  selection: SelectedCoins;
  /** The consensus rules of the next block, and the height of the latest one. */
  branchId: number;
  tipHeight: number;
  /** Data for a separate output that pays no one. */
  opReturn?: Uint8Array;
  opReturnAfterChange?: boolean;
};

type SignedZcashTransfer = {
  txid: string;
  hex: string;
  fee: bigint;
  /** The outputs that it spends, each as "txid:index". */
  outpoints: string[];
  /** The height of the last block that can include it. */
  expiryHeight: number;
};

const makeError = (reason: string) => new Error(`Zcash transfer check failed: ${reason}`);

export const zcashOutputScript = ({
  type,
  hash,
}: Pick<ZcashDecodedAddress, "type" | "hash">): Uint8Array =>
  type === "p2pkh"
    ? Uint8Array.of(0x76, 0xa9, 0x14, ...hash, 0x88, 0xac)
    : Uint8Array.of(0xa9, 0x14, ...hash, 0x87);

function checkFee({ inputs, change, fee }: SelectedCoins, memoBytes: number | undefined) {
  const lowest = zcashZip317FeeZats(inputs.length, change > 0n ? 2 : 1, memoBytes);
  // Without change, the fee may include what a change output would have cost.
  const ceiling = zcashZip317FeeZats(inputs.length, 2, memoBytes);
  if (fee < lowest || fee >= ceiling + FEE_MARGIN) throw makeError("fee out of bounds");
}

const isUint32 = (value: number) => Number.isInteger(value) && value >= 1 && value <= 0xffffffff;

/** Checks the transfer before the key is used, and builds the unsigned transaction. */
function planOf(transfer: ZcashTransfer) {
  const { net, from, to, selection, branchId, tipHeight, opReturn, opReturnAfterChange } = transfer;
  const recipient = zcashAddressIssue(to, net) ? null : decodeZcashAddress(to);
  if (!recipient) throw makeError("recipient address");
  const sender = isZcashTexAddress(from) ? null : decodeZcashAddress(from);
  if (sender?.type !== "p2pkh" || sender.net !== net) throw makeError("sender address");
  if (!isUint32(branchId)) throw makeError("consensus branch id");
  if (!isUint32(tipHeight)) throw makeError("tip height");
  const data = opReturn ? [{ value: 0n, script: zcashOpReturnScript(opReturn) }] : [];
  const bounds = {
    maxInputs: ZCASH_MAX_INPUTS,
    smallestAmount: ZCASH_DUST_ZATS,
    smallestChange: ZCASH_DUST_ZATS,
  };
  const outpoints = checkCoins(selection, bounds, makeError);
  checkFee(selection, opReturn?.length);

  const senderScript = zcashOutputScript(sender);
  const change = selection.change > 0n ? [{ value: selection.change, script: senderScript }] : [];
  const rest = opReturnAfterChange ? [...change, ...data] : [...data, ...change];
  const unsigned: ZcashTransaction = {
    branchId,
    lockTime: 0,
    expiryHeight: tipHeight + ZCASH_EXPIRY_DELTA,
    inputs: selection.inputs.map(({ txid, vout }) => ({
      txid,
      vout,
      sequence: ZCASH_FINAL_SEQUENCE,
      scriptSig: new Uint8Array(),
    })),
    outputs: [{ value: selection.amount, script: zcashOutputScript(recipient) }, ...rest],
  };
  const spent = selection.inputs.map(({ value }) => ({ value, script: senderScript }));
  return { outpoints, unsigned, spent };
}

const signatureScript = (signature: Uint8Array, publicKey: Uint8Array) =>
  concatBytes(
    Uint8Array.of(signature.length + 1),
    signature,
    Uint8Array.of(SIGHASH_ALL, publicKey.length),
    publicKey,
  );

function checkSignature(script: Uint8Array, digest: Uint8Array, publicKey: Uint8Array) {
  const end = script[0]!;
  if (script[end] !== SIGHASH_ALL) throw makeError("sighash type");
  if (script[end + 1] !== publicKey.length || !isSameBytes(script.slice(end + 2), publicKey)) {
    throw makeError("public key");
  }
  const options = { prehash: false, format: "der" } as const;
  if (!secp256k1.verify(script.slice(1, end), digest, publicKey, options)) {
    throw makeError("signature");
  }
}

/** Parses the signed bytes as the network will, and compares them with the plan. */
function checkSigned(
  hex: string,
  txid: string,
  unsigned: ZcashTransaction,
  spent: readonly ZcashOutput[],
  publicKey: Uint8Array,
) {
  const signed = parseZcashTransaction(hexToBytes(hex));
  const { branchId, lockTime, expiryHeight, inputs, outputs } = signed;
  if (zcashTxid(signed) !== txid) throw makeError("txid");
  if (branchId !== unsigned.branchId || expiryHeight !== unsigned.expiryHeight || lockTime !== 0) {
    throw makeError("header changed");
  }
  if (inputs.length !== unsigned.inputs.length) throw makeError("input count changed");
  const digests = zcashSignatureDigests(signed, spent);
  for (const [index, input] of inputs.entries()) {
    const planned = unsigned.inputs[index]!;
    const isSame = (["txid", "vout", "sequence"] as const).every(
      (member) => input[member] === planned[member],
    );
    if (!isSame) throw makeError("inputs changed");
    checkSignature(input.scriptSig, digests[index]!, publicKey);
  }
  if (outputs.length !== unsigned.outputs.length) throw makeError("output count changed");
  const isAsPlanned = unsigned.outputs.every(
    ({ value, script }, index) =>
      outputs[index]!.value === value && isSameBytes(outputs[index]!.script, script),
  );
  if (!isAsPlanned) throw makeError("outputs changed");
}

/** `privateKey`: 64 hexadecimal digits, with or without "0x". */
export function buildAndSignZcashTransfer(
  transfer: ZcashTransfer,
  privateKey: string,
): SignedZcashTransfer {
  const { outpoints, unsigned, spent } = planOf(transfer);
  const { fee } = transfer.selection;
  return withKey(privateKey, makeError, (key) => {
    const publicKey = secp256k1.getPublicKey(key, true);
    if (zcashP2pkhAddress(publicKey, transfer.net) !== transfer.from) {
      throw makeError("private key does not match the sender");
    }
    const digests = zcashSignatureDigests(unsigned, spent);
    const inputs = unsigned.inputs.map((input, index) => {
      const signature = secp256k1.sign(digests[index]!, key, { prehash: false, format: "der" });
      return { ...input, scriptSig: signatureScript(signature, publicKey) };
    });
    const signed = { ...unsigned, inputs };
    const txid = zcashTxid(signed);
    if (txid !== zcashTxid(unsigned)) throw makeError("txid depends on signatures");
    const hex = bytesToHex(serializeZcashTransaction(signed));
    checkSigned(hex, txid, unsigned, spent, publicKey);
    if (sumOf(spent) - sumOf(unsigned.outputs) !== fee) throw makeError("fee changed");
    return { txid, hex, fee, outpoints, expiryHeight: unsigned.expiryHeight };
  });
}
