// Signs messages and transactions for EVM chains. The client library has an account like this, but it comes with the
// recovery phrase words of ten languages and a second copy of the curve.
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

/** `privateKey` starts with "0x". */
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
    // Legacy transactions contain `v`.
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
