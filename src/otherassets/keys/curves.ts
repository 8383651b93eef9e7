// The curves of the other chains' keys. On first use, each builds a table that speeds up multiplication. The libraries'
// default size only pays off after hundreds of keys, and building it freezes the interface. A wallet has about a dozen
// keys, so smaller tables are better.
import { ed25519 } from "@noble/curves/ed25519.js";
import { secp256k1 } from "@noble/curves/secp256k1.js";

const TABLE_BITS = 4;
ed25519.Point.BASE.precompute(TABLE_BITS);
secp256k1.Point.BASE.precompute(TABLE_BITS);

export { ed25519, secp256k1 };
