import { bytesToHex, hexToBytes } from "@noble/hashes/utils.js";
import { encodeZcashTexAddress } from "@/base/addresses/zcashAddress";
import type { SelectedCoins } from "../coinSelection";
import { parseZcashTransaction } from "./transactionV5";
import { zcashOpReturnScript } from "./zcashCoins";
import { buildAndSignZcashTransfer, type ZcashTransfer } from "./zcashTransaction";

const KEY = "4f".repeat(32);
const FROM = "t1Pr6TE2uh5fWQ51FMvtmpUzo7mhmZaiQvb";
const TO = "t1LdXK3BufJ26aiMAMuwDK7egAtKwrsw5Fg";
const TO_HASH = "1e3ea287c5ea24394daa072ca817859103cafc71";

const selection: SelectedCoins = {
  ok: true,
  inputs: [
    { txid: `${"9d".repeat(31)}01`, vout: 1, value: 70000n, confirmed: true },
    { txid: `${"0b".repeat(31)}fe`, vout: 0, value: 50000n, confirmed: true },
  ],
  amount: 90000n,
  change: 20000n,
  fee: 10000n,
};
const transfer: ZcashTransfer = {
  net: "mainnet",
  from: FROM,
  to: TO,
  selection,
  branchId: 0xc8e71055,
  tipHeight: 2500000,
};

/** Signed by another library with the same key; a third one gives its id. */
const SIGNED =
  "050000800a27a7265510e7c800000000c825260002019d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d010000006b483045022100fac644a7e9fb6f1d67a92260e5c00edc4fc42cb1349659e582703940c0dfc326022022945673c2c7ee9176ae6a8c78a58eedaedff4d1d1d3d9a665907801fead7345012102c75b889f8593ac0896b42b672a7a8a2d22b0c423d77ea813368803d202b2f064fffffffffe0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b000000006b483045022100cffecf328c005537cd05a6d1aafbb9b9f68cd6ed2310e83435018d190dc9f08102200dde14089040e6073c9c74f380c5ceb251a04003496d407c3e481512fa336955012102c75b889f8593ac0896b42b672a7a8a2d22b0c423d77ea813368803d202b2f064ffffffff02905f0100000000001976a9141e3ea287c5ea24394daa072ca817859103cafc7188ac204e0000000000001976a9144187ab2aac6594d2d9866070ca1167d96400ec1a88ac000000";

test("signs byte for byte what another library signs", () => {
  expect(buildAndSignZcashTransfer(transfer, KEY)).toEqual({
    txid: "33f236ce03ccb27a17274342fcbfea3be5a705a23372e47e701c4b081005cf89",
    hex: SIGNED,
    fee: 10000n,
    outpoints: [`${"9d".repeat(31)}01:1`, `${"0b".repeat(31)}fe:0`],
    expiryHeight: 2500040,
  });
});

test("a TEX address is paid by its hash, and data goes where it is asked to", () => {
  const to = encodeZcashTexAddress(hexToBytes(TO_HASH), "mainnet");
  const opReturn = hexToBytes("abcd");
  const scriptsOf = (opReturnAfterChange: boolean) => {
    const withData = { ...selection, change: 15000n, fee: 15000n };
    const order = { ...transfer, to, selection: withData, opReturn, opReturnAfterChange };
    const { outputs } = parseZcashTransaction(
      hexToBytes(buildAndSignZcashTransfer(order, KEY).hex),
    );
    return outputs.map(({ script }) => bytesToHex(script).slice(0, 10));
  };
  expect(scriptsOf(true)).toEqual(["76a9141e3e", "76a9144187", "6a02abcd"]);
  expect(scriptsOf(false)).toEqual(["76a9141e3e", "6a02abcd", "76a9144187"]);
  const headOf = (length: number) =>
    bytesToHex(zcashOpReturnScript(new Uint8Array(length))).slice(0, 6);
  expect([headOf(75), headOf(76)]).toEqual(["6a4b00", "6a4c4c"]);
  expect(() => zcashOpReturnScript(new Uint8Array(81))).toThrow("Invalid Zcash OP_RETURN");
});

const changed = (change: Partial<SelectedCoins>) => ({ selection: { ...selection, ...change } });

test.each<[string, Partial<ZcashTransfer>, string?]>([
  ["recipient address", { to: "tmBsTi2xWTjUdEXnuTceL7fecEQKeWaPDJd" }],
  ["sender address", { from: encodeZcashTexAddress(hexToBytes(TO_HASH), "mainnet") }],
  ["consensus branch id", { branchId: 0 }],
  ["tip height", { tipHeight: 0 }],
  ["amount below dust", changed({ amount: 9999n, change: 100001n })],
  ["change below dust", changed({ amount: 100001n, change: 9999n })],
  ["fee out of bounds", changed({ amount: 90001n, fee: 9999n })],
  ["fee out of bounds", changed({ amount: 80000n, fee: 20000n })],
  ["private key does not match the sender", {}, "2a".repeat(32)],
])("refuses to sign: %s", (reason, change, key = KEY) => {
  expect(() => buildAndSignZcashTransfer({ ...transfer, ...change }, key)).toThrow(
    new Error(`Zcash transfer check failed: ${reason}`),
  );
});
