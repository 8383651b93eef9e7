// The curves of the other chains' keys. Each multiplies by means of a table that it makes at first use. The
// libraries' own size pays off after hundreds of keys and holds up the interface until it is made; a wallet makes a
// dozen.
import { ed25519 } from "@noble/curves/ed25519.js";
import { secp256k1 } from "@noble/curves/secp256k1.js";

const TABLE_BITS = 4;
ed25519.Point.BASE.precompute(TABLE_BITS);
secp256k1.Point.BASE.precompute(TABLE_BITS);

export { ed25519, secp256k1 };
