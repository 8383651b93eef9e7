/*
 * Checks that `buildAndSignBitcoinTransfer` gives exactly the expected bytes, and that it refuses
 * to sign when any one of its checks fails. All cases start from one balanced transfer with two
 * inputs and change, and override parts of it. Because the function is strict about amounts,
 * sizes, and fees, a changed number usually needs others to change with it, or an earlier check
 * fails instead.
 */
import { utf8ToBytes } from "@noble/hashes/utils.js";
import type { SelectedCoins } from "../coinSelection";
import { type BitcoinTransfer, buildAndSignBitcoinTransfer } from "./bitcoinTransaction";

const KEY = "4f".repeat(32);
const FROM = "bc1qgxr6k24vvk2d9kvxvpcv5yt8m9jqpmq68c4n6p";
const TO = "bc1qrcl29p79agjrjnd2quk2s9u9jypu4lr3p7cjle";

/**
 * The last byte of each ID differs from the rest, so a mistake in the byte order shows up in the
 * signed bytes. The two output indexes differ for the same reason.
 */
const first = { txid: `${"9d".repeat(31)}01`, vout: 1, value: 70000n, confirmed: true };
const second = { txid: `${"0b".repeat(31)}fe`, vout: 0, value: 50000n, confirmed: true };
/**
 * The inputs are worth 120000, which equals 90000 + 29582 + 418. The fee is 2 satoshis for each of
 * the 209 virtual bytes.
 */
const selection: SelectedCoins = {
  ok: true,
  inputs: [first, second],
  amount: 90000n,
  change: 29582n,
  fee: 418n,
  vsize: 209,
};
const transfer: BitcoinTransfer = { net: "mainnet", from: FROM, to: TO, selection };
/** A taproot address whose key isn't on the curve. */
const NO_KEY = {
  to: "bc1pq5zs2pg9q5zs2pg9q5zs2pg9q5zs2pg9q5zs2pg9q5zs2pg9q5zscgs65k",
  selection: { ...selection, change: 29560n, fee: 440n, vsize: 221 },
};
/**
 * The text has 14 bytes, so its script has 16 and the full output 25.
 */
const memo = { opReturn: utf8ToBytes("=:ETH.ETH:0x00"), opReturnAfterChange: true };

/** Both were signed by another library with the same key. */
const SIGNED = {
  plain:
    "02000000000102019d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d0100000000fdfffffffe0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0000000000fdffffff02905f0100000000001600141e3ea287c5ea24394daa072ca817859103cafc718e730000000000001600144187ab2aac6594d2d9866070ca1167d96400ec1a02483045022100b6749146612e37b60517e94105dbcad9eaec4be4c25d16e206a56a15acf87b9002201d65603689ccb629daa57f2d929a07b215a6113d55487032b4e2ea33ba0aae26012102c75b889f8593ac0896b42b672a7a8a2d22b0c423d77ea813368803d202b2f0640247304402200c9ac2b8dded8aeabee13c375c5cdf2c33394a9c59c8226b19bc7bd904ffc36902202e01b0a6fe85747854bceebe7edb1d2c913bbfba6788499b1a58f22c85eb1452012102c75b889f8593ac0896b42b672a7a8a2d22b0c423d77ea813368803d202b2f06400000000",
  withMemo:
    "02000000000102019d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d9d0100000000fffffffffe0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0b0000000000ffffffff03905f0100000000001600141e3ea287c5ea24394daa072ca817859103cafc713c730000000000001600144187ab2aac6594d2d9866070ca1167d96400ec1a0000000000000000106a0e3d3a4554482e4554483a3078303002483045022100fdecd54ae7219ee1d467da1545b35e993b62cc9af65274d0affbd8fcda158237022043f12d64eb0e87decc69e3f406fd31c518180a04baaff1ccb7b54c58ed4bc218012102c75b889f8593ac0896b42b672a7a8a2d22b0c423d77ea813368803d202b2f06402473044022017febc60fd4787d25e34f747fb7b47660d2c5ac449379214729f294a1e46a4cf022034327808d8d9ec4f5408541d89d145406cfba55b68160552c8901f7d31861cd9012102c75b889f8593ac0896b42b672a7a8a2d22b0c423d77ea813368803d202b2f06400000000",
};

// A byte comparison works because the signatures are deterministic. The two calls also cover the
// key with and without "0x", and both sequence numbers: the plain transfer leaves `rbf` at its
// default, and the one with the memo turns it off.
test("a signed transfer is byte for byte the same as another library's", () => {
  expect(buildAndSignBitcoinTransfer(transfer, `0x${KEY}`)).toEqual({
    txid: "7ca91b2635e5c804c44dbc3d08ced9361751cf99989b4c6edca6584ad83c4b61",
    hex: SIGNED.plain,
    vsize: 209,
    fee: 418n,
    outpoints: [`${"9d".repeat(31)}01:1`, `${"0b".repeat(31)}fe:0`],
  });
  // The memo output raises the size from 209 to 234. The change falls by 82 to pay for the higher
  // fee, so 90000 + 29500 + 500 is still 120000.
  const withMemo = { ...selection, change: 29500n, fee: 500n, vsize: 234 };
  expect(
    buildAndSignBitcoinTransfer({ ...transfer, ...memo, selection: withMemo, rbf: false }, KEY).hex,
  ).toBe(SIGNED.withMemo);
});

/**
 * Fills in the rest of the selection, since spreading a partial one over the transfer would
 * replace it whole.
 */
const changed = (change: Partial<SelectedCoins>) => ({ selection: { ...selection, ...change } });

// Each row breaks one rule and keeps the others. For example, 293 + 119289 + 418 is still 120000,
// so only the dust limit fails, while a fee of 417 alone leaves the sum one short. In the fee
// rows, 208 is just under one satoshi per virtual byte, and 109000 is more than 500. The memo row
// keeps the size at 209, though its data needs 25 more. The sender in capitals is the same
// address, but it fails because the comparison is exact.
test.each<[string, Partial<BitcoinTransfer>, string?]>([
  ["recipient address", { to: "tb1qrcl29p79agjrjnd2quk2s9u9jypu4lr3p7cjle" }],
  ["recipient address", NO_KEY],
  ["input count", changed({ inputs: [] })],
  ["input outpoint", changed({ inputs: [{ ...first, txid: first.txid.toUpperCase() }, second] })],
  ["input value", changed({ inputs: [{ ...first, confirmed: false }, second] })],
  ["duplicate input", changed({ inputs: [first, first] })],
  ["amount below dust", changed({ amount: 293n, change: 119289n })],
  ["change below dust", changed({ amount: 119289n, change: 293n })],
  ["inputs do not balance", changed({ fee: 417n })],
  ["vsize estimate", memo],
  ["fee rate out of bounds", changed({ change: 29792n, fee: 208n })],
  ["fee rate out of bounds", changed({ amount: 1000n, change: 10000n, fee: 109000n })],
  ["private key", {}, "4f".repeat(31)],
  ["private key", {}, "zz".repeat(32)],
  ["private key does not match the sender", {}, "2a".repeat(32)],
  ["private key does not match the sender", { from: FROM.toUpperCase() }],
])("a transfer isn't signed if a check fails: %s", (reason, change, key = KEY) => {
  // An Error object makes the whole message count. With a plain string, "private key" would also
  // match the message about a key that doesn't match the sender.
  expect(() => buildAndSignBitcoinTransfer({ ...transfer, ...change }, key)).toThrow(
    new Error(`Bitcoin transfer check failed: ${reason}`),
  );
});
