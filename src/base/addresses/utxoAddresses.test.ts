/*
 * Checks Bitcoin and Zcash addresses against published examples and against addresses encoded on
 * the spot. The Bitcoin table covers accepted types and reasons for rejection in one column. The
 * Zcash tests first show that both transparent forms carry the same hash, then which addresses are
 * refused for the mainnet and why.
 */
import { hexToBytes } from "@noble/hashes/utils.js";
import { type BitcoinNet, validateBitcoinAddress } from "./bitcoinAddress";
import {
  decodeZcashAddress,
  encodeZcashAddress,
  encodeZcashTexAddress,
  normalizeZcashAddress,
  zcashAddressIssue,
  zcashTexToTransparent,
  zcashTransparentBase58Address,
} from "./zcashAddress";

/** Most of these are from BIP-173 and BIP-350. */
test.each<[string, BitcoinNet, string]>([
  [" BC1QW508D6QEJXTDG4Y5R3ZARVARY0C5XW7KV8F3T4", "mainnet", "p2wpkh"],
  ["bc1p0xlxvlhemja6c4dqv22uapctqupfhlxm9h8z3k2e72q4k9hcz7vqzk5jj0", "mainnet", "p2tr"],
  ["tb1qrp33g0q5c5txsp9arysrx4k6zdkfs4nce4xj0gdcccefvpysxf3q0sl5k7", "signet", "p2wsh"],
  ["1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa", "mainnet", "p2pkh"],
  ["3P14159f73E4gFr7JterCCQh9QjiTjiZrG", "mainnet", "p2sh"],
  ["mipcBbFg9gMiCh81Kj8tqqdgoZub1ZJRfn", "signet", "p2pkh"],
  ["1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa", "signet", "wrongNetwork"],
  ["tb1qrp33g0q5c5txsp9arysrx4k6zdkfs4nce4xj0gdcccefvpysxf3q0sl5k7", "mainnet", "wrongNetwork"],
  ["BC1SW50QGDZ25J", "mainnet", "unsupportedWitnessVersion"],
  ["BC1SW50QGDZ25J", "signet", "wrongNetwork"],
  // Each of these has one mistake: the wrong checksum, mixed case, a wrong length, or a wrong character.
  ["bc1p0xlxvlhemja6c4dqv22uapctqupfhlxm9h8z3k2e72q4k9hcz7vqh2y7hd", "mainnet", "invalid"],
  ["bc1Qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4", "mainnet", "invalid"],
  ["BC1QR508D6QEJXTDG4Y5R3ZARVARYV98GJ9P", "mainnet", "invalid"],
  ["1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNb", "mainnet", "invalid"],
  ["  ", "mainnet", "empty"],
])("Bitcoin: %p on %s is %s", (text, net, expected) => {
  const check = validateBitcoinAddress(text, net);
  expect(check.ok ? check.type : check.reason).toBe(expected);
});

// Surrounding spaces are removed in both cases. The base58 address must keep its capitals, because
// a letter in another case is a different digit and the checksum would fail.
test("Bitcoin: only case-insensitive addresses are converted to lowercase", () => {
  const addressOf = (text: string) => validateBitcoinAddress(text, "mainnet");
  expect(addressOf(" BC1QW508D6QEJXTDG4Y5R3ZARVARY0C5XW7KV8F3T4")).toMatchObject({
    address: "bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4",
  });
  const old = "1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa";
  expect(addressOf(`${old} `)).toMatchObject({ address: old });
});

/** From ZIP-320. */
const TRANSPARENT = "t1VmmGiyjVNeCjxDZzg7vZmd99WyzVby9yC";
/**
 * Encodes the same 20-byte hash as `TRANSPARENT`, with another prefix and checksum.
 */
const TEX = "tex1s2rt77ggv6q989lr49rkgzmh5slsksa9khdgte";

test("Zcash: the two forms of a transparent address are equivalent", () => {
  const { hash } = decodeZcashAddress(TRANSPARENT)!;
  expect(encodeZcashTexAddress(hash, "mainnet")).toBe(TEX);
  // The decoded values are equal, so they don't tell which of the two forms was read.
  expect(decodeZcashAddress(TEX)).toEqual(decodeZcashAddress(TRANSPARENT));
  expect(zcashTexToTransparent(TEX)).toBe(TRANSPARENT);
  // Null means that there was nothing to convert, since the address already has the older form.
  expect(zcashTexToTransparent(TRANSPARENT)).toBeNull();
  expect(zcashTransparentBase58Address(` ${TRANSPARENT}`)).toBe(TRANSPARENT);
  expect(normalizeZcashAddress(TEX.toUpperCase(), "mainnet")).toBe(TEX);
  // Without its first byte the hash has 19 bytes, and encoding it must throw instead of returning
  // an unusable address.
  expect(() => encodeZcashAddress(hash.slice(1), "mainnet", "p2sh")).toThrow("must be 20 bytes");
});

/**
 * An arbitrary 20-byte hash. The addresses made from it have correct checksums, so only their
 * network or form can decide the result.
 */
const hash = hexToBytes("1e".repeat(20));

// Null means that the address is accepted. The `t1` address near the end differs from
// `TRANSPARENT` only in its last character, which breaks the checksum. The Bitcoin address after
// it has a correct checksum but not Zcash's two-byte prefix. Empty text is "invalid" here, whereas
// the Bitcoin check has a reason of its own for it.
test.each([
  [TRANSPARENT, null],
  [encodeZcashAddress(hash, "mainnet", "p2sh"), null],
  [encodeZcashAddress(hash, "testnet", "p2pkh"), "wrongNetwork"],
  [encodeZcashTexAddress(hash, "testnet"), "wrongNetwork"],
  [
    "u1l8xunezsvhq8fgzfl7404m450nwnd76zshscn6nfys7vyz2ywyh4cc5daaq0c7q2su5lqfh23sp7fkf3kt27ve5948",
    "unsupportedShielded",
  ],
  [
    "ZS1z7rejlpsa98s2rrrfkwmaxu53e4ue0ulcrw0h4x5g8jl04tak0d3mm47vdtahatqrlkngh9slya",
    "unsupportedShielded",
  ],
  ["t1VmmGiyjVNeCjxDZzg7vZmd99WyzVby9yD", "invalid"],
  ["1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa", "invalid"],
  ["", "invalid"],
])("Zcash: checking %p for the mainnet returns %p", (text, issue) => {
  expect(zcashAddressIssue(text, "mainnet")).toBe(issue);
});
