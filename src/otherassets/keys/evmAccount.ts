// Signs for a chain of Ethereum's kind. The client library has such an account of its own, but it comes with the
// recovery words of ten languages and a second copy of the curve.
import { keccak_256 } from "@noble/hashes/sha3.js";
import { bytesToHex, hexToBytes } from "@noble/hashes/utils.js";
import {
  type Hex,
  hashMessage,
  hashTypedData,
  keccak256,
  type LocalAccount,
  serializeSignature,
  serializeTransaction,
} from "viem";
import { withEvmChecksum } from "@/base/addresses/evmAddress";
import { secp256k1 } from "./curves";

/** `privateKey` begins with "0x". */
export function evmAccountOf(privateKey: Hex): LocalAccount<"privateKey"> {
  const key = hexToBytes(privateKey.slice(2));
  const publicKey = secp256k1.getPublicKey(key, false);
  const address = bytesToHex(keccak_256(publicKey.slice(1)).slice(-20));

  const sign = (hash: Hex) => {
    const digest = hexToBytes(hash.slice(2));
    const signature = secp256k1.sign(digest, key, { prehash: false, format: "recovered" });
    const digits = bytesToHex(signature.slice(1));
    const [r, s]: Hex[] = [`0x${digits.slice(0, 64)}`, `0x${digits.slice(64)}`];
    const yParity = signature[0]!;
    // Transactions of the old form are written with `v`.
    return { r: r!, s: s!, yParity, v: BigInt(27 + yParity) };
  };
  const signAsText = async (hash: Hex) => serializeSignature(sign(hash));

  return {
    type: "local",
    source: "privateKey",
    address: withEvmChecksum(`0x${address}`) as Hex,
    publicKey: `0x${bytesToHex(publicKey)}`,
    sign: ({ hash }) => signAsText(hash),
    signMessage: ({ message }) => signAsText(hashMessage(message)),
    signTypedData: (typedData) => signAsText(hashTypedData(typedData)),
    async signTransaction(transaction, { serializer = serializeTransaction } = {}) {
      return serializer(transaction, sign(keccak256(await serializer(transaction))));
    },
  };
}
