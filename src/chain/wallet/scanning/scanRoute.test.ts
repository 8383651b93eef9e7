/*
 * Runs sample texts through the scanner's decisions and compares the results with short expected
 * strings. The first table feeds routeOfScan, whose outcome object outcomeOf flattens into one
 * line, so a row needs only a text and a string. Later tests cover legacy accounts, the codes that
 * receiveQrValue builds, and scans made inside a form through parseScanForField. They share one
 * configuration with three chain IDs and one network mode, so whether a chain ID is known depends
 * on those two constants.
 */
import type { ServerConfig } from "@/base/config/serverConfig";
import { receiveQrValue } from "@/contacts/scanning/evmPaymentUri";
import { parseScanForField } from "@/contacts/scanning/fieldScan";
import { routeOfScan } from "./scanRoute";

/**
 * The mixed case matters: the receive test passes this address in lower case and expects exactly
 * this spelling back inside the URI.
 */
const EVM = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";
/**
 * Twenty times "cd" gives 40 hex digits, the length of an EVM address. It plays the token contract
 * in the transfer URIs.
 */
const TOKEN = `0x${"cd".repeat(20)}`;
const BITCOIN = "bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4";
const TEST_BITCOIN = "tb1qrp33g0q5c5txsp9arysrx4k6zdkfs4nce4xj0gdcccefvpysxf3q0sl5k7";
const OLD_BITCOIN = "1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa";
const ZCASH = "t1VmmGiyjVNeCjxDZzg7vZmd99WyzVby9yC";
const SAPLING = `zs1${"q".repeat(75)}`;
const TRON = "TJRabPrwbZy45sbavfcjinPJC18kjpRTv8";
const SOLANA = "4fYNw3dojWmQ4dXtSGE9epjRGy9pFSx62YypT7avPYvA";
/**
 * "0xkel" and 100 hex digits make 105 characters. One row cuts off the last character and expects
 * the remaining 104 to be rejected.
 */
const KELV = `0xkel${"0a".repeat(50)}`;
/**
 * This ID is absent from the configuration below, yet a URI that carries it is expected to open
 * the Vexa form.
 */
const VEXA_ID = 44_001;

/**
 * Only the chain IDs are filled in, hence the cast through unknown. Tron has an ID here too, but
 * an ethereum: URI with that ID must still end in a network mismatch, so being listed isn't
 * enough.
 */
const config = {
  chainId: { MAIN_NET: { ethereum: 1, "bnb-smart-chain": 56, tron: 728_126_428 } },
} as unknown as ServerConfig;
const networkMode = "MAIN_NET";

/** The outcome as a short string: the form and its parameters, the question to the user, or the error. */
function outcomeOf(text: string, isLegacy = false): string {
  const outcome = routeOfScan(text, { networkMode, config, isLegacy });
  switch (outcome.kind) {
    case "open":
      // The parameter values follow the route in the order in which the object lists them, so
      // reordering the parameters in routeOfPayment would break the expected strings. The filter
      // drops an absent amount: a plain Bitcoin address gives "otherAssetsSend <address> bitcoin
      // BTC" with nothing after it.
      return [outcome.route, ...Object.values(outcome.params as Record<string, string>)]
        .filter(Boolean)
        .join(" ");
    case "pickChain":
      return `which chain? ${outcome.address}`;
    case "rejected":
      // The pattern is greedy and cuts up to the last colon or dot, so
      // "wallet:scanRouting.unrecognizedQr" becomes "unrecognizedQr" and
      // "vexa:legacyUnsupported.title" becomes "title".
      return outcome.title.replace(/^.*[:.]/, "");
    case "bridge":
      return "bridge";
  }
}

const NOTHING = "unrecognizedQr";
const bitcoin = (query: string) => `bitcoin:${BITCOIN}?${query}`;
/**
 * Puts the address in the query instead of the path. Rows that need it in the path, or in both
 * places, spell out the URI themselves.
 */
const zcash = (query: string) => `zcash:?address=${ZCASH}&${query}`;

// Amounts come out normalized: ".5" gives 0.5 and "2." gives 2, while nine decimals are one more
// than Bitcoin has and are rejected. An Ethereum URI opens its form without an amount, even if it
// names a value. When a transfer names two addresses, the first one is the recipient.
test.each([
  ["norvane://send?to=kel1a&amount=1&memo=7", "paymentSend kel1a 1 7"],
  ["norvane://send?to=kel1a", NOTHING],
  // Ethereum payment URIs. The number after the @ is the chain's ID. In a token transfer, the recipient is a parameter.
  [`ethereum:${EVM}@1?value=1e18`, `otherAssetsSend ${EVM} ethereum`],
  [`ethereum:pay-${EVM}@56`, `otherAssetsSend ${EVM} bnb-smart-chain`],
  [`ethereum:${EVM}@${VEXA_ID}`, `vexaSend ${EVM}`],
  [
    `ethereum:${TOKEN}@1/transfer?uint256=5&address=${EVM}&address=${TOKEN}`,
    `otherAssetsSend ${EVM} ethereum`,
  ],
  [`ethereum:${EVM}`, `which chain? ${EVM}`],
  [`ethereum:${EVM}@0`, "networkMismatchTitle"],
  [`ethereum:${EVM}@137`, "networkMismatchTitle"],
  [`ethereum:${EVM}@728126428`, "networkMismatchTitle"],
  [`ethereum:${TOKEN}@1/approve?address=${EVM}`, NOTHING],
  [`ethereum:${TOKEN}@1/transfer?uint256=5`, NOTHING],
  [`ETHEREUM:${EVM}`, NOTHING],
  // Bitcoin addresses and URIs. A URI with a required parameter that the wallet doesn't know is rejected.
  [` ${bitcoin("amount=.5&message=Hi%20there")}\n`, `otherAssetsSend ${BITCOIN} bitcoin BTC 0.5`],
  [`BITCOIN:${OLD_BITCOIN}?amount=2.`, `otherAssetsSend ${OLD_BITCOIN} bitcoin BTC 2`],
  [TEST_BITCOIN, `otherAssetsSend ${TEST_BITCOIN} bitcoin BTC`],
  [OLD_BITCOIN, NOTHING],
  [bitcoin("amount=0.123456789"), NOTHING],
  [bitcoin("amount=1e3"), NOTHING],
  [bitcoin("amount=1&amount=1"), NOTHING],
  [bitcoin("req-somethingnew=1"), NOTHING],
  [bitcoin("%E0=1"), NOTHING],
  // Zcash addresses and URIs.
  [ZCASH, `otherAssetsSend ${ZCASH} zcash ZEC`],
  [zcash("amount=1.5"), `otherAssetsSend ${ZCASH} zcash ZEC 1.5`],
  [`zcash:${SAPLING}?memo=SGk`, `otherAssetsSend ${SAPLING} zcash ZEC`],
  [`zcash:${ZCASH}?memo=SGk`, NOTHING],
  [`zcash:${ZCASH}?address=${ZCASH}`, NOTHING],
  [zcash("amount=1&amount.1=2"), NOTHING],
  [zcash("label=a&label=b"), NOTHING],
  [zcash("amount=123456789"), NOTHING],
  // Plain addresses.
  [EVM, `which chain? ${EVM}`],
  [TRON, `otherAssetsSend ${TRON} tron`],
  [SOLANA, `otherAssetsSend ${SOLANA} solana SOL`],
  [KELV, `send ${KELV}`],
  [KELV.slice(0, -1), NOTHING],
  // Codes that the wallet can't pay.
  ["https://example.com", NOTHING],
  ['{"memo":{"from":"a"}}', NOTHING],
  ["", NOTHING],
])("scanning %s leads to: %s", (text, outcome) => {
  expect(outcomeOf(text)).toBe(outcome);
});

test("a legacy account can only pay on the main chain", () => {
  // "title" is what remains of the legacy rejection's title key. The unreadable "?" below keeps
  // the ordinary error, since the legacy rule applies only to codes that were recognized.
  expect(outcomeOf(TRON, true)).toBe("title");
  expect(outcomeOf(`ethereum:${EVM}@1`, true)).toBe("title");
  expect(outcomeOf(KELV, true)).toBe(`send ${KELV}`);
  expect(outcomeOf("?", true)).toBe(NOTHING);
});

test("a receive code names its chain only if scanning it leads back to that chain", () => {
  // The address goes in lower case, so a result in mixed case shows that a URI was built, and one
  // in lower case that the input came back as it was.
  const codeOf = (chain: "vexa" | "ethereum" | "bsc", mode = networkMode, ids = config) =>
    receiveQrValue(EVM.toLowerCase(), chain, mode, ids);
  expect(codeOf("bsc")).toBe(`ethereum:${EVM}@56`);
  expect(codeOf("vexa")).toBe(`ethereum:${EVM}@${VEXA_ID}`);
  // Here the configuration gives Ethereum the ID that otherwise means Vexa. A Vexa code with that
  // ID would no longer lead back to Vexa, so the bare address is expected.
  const claimed = { chainId: { MAIN_NET: { ethereum: VEXA_ID } } } as unknown as ServerConfig;
  // The second case uses a network mode for which the configuration lists no chain IDs.
  for (const bare of [codeOf("vexa", "MAIN_NET", claimed), codeOf("ethereum", "Home")]) {
    expect(bare).toBe(EVM.toLowerCase());
  }
  // Text too short to be an address is returned unchanged.
  expect(receiveQrValue("0x12", "bsc", networkMode, config)).toBe("0x12");
});

/**
 * Leaving out chainType stands for a form that has no chain yet and can take one from the code.
 */
const onField = (text: string, chainType?: "KELV" | "ETH" | "BTC" | "ZEC") =>
  parseScanForField(text, { chainType, takesChain: true, networkMode, config });

// The const assertion at the end of the table keeps the chain types as literals, which onField's
// parameter requires.
test.each([
  [
    "a plain address for another chain is filled in, so that the form can reject it",
    "KELV",
    TRON,
    { kind: "fill" },
  ],
  ["a code without a chain is filled in", "KELV", `ethereum:${EVM}`, { kind: "fill" }],
  ["an old Bitcoin address is filled in on a Bitcoin form", "BTC", OLD_BITCOIN, { kind: "fill" }],
  [
    "an unsupported shielded address is filled in, so that the form can reject it",
    "ZEC",
    SAPLING,
    { kind: "fill" },
  ],
  [
    "a code for another chain is recognized as such",
    "KELV",
    `ethereum:${EVM}@${VEXA_ID}`,
    { kind: "otherNetwork", scanned: "Vexa", current: "Norvane" },
  ],
  [
    "a code for an unknown chain counts as another chain's",
    "ETH",
    `ethereum:${EVM}@137`,
    { kind: "otherNetwork" },
  ],
  [
    "a Bitcoin address on an Ethereum form counts as another chain's",
    "ETH",
    BITCOIN,
    { kind: "otherNetwork", scanned: "Bitcoin" },
  ],
  [
    "a code for the form's own chain also fills in the amount",
    "BTC",
    bitcoin("amount=0.5"),
    { kind: "fill", address: BITCOIN, amount: "0.5" },
  ],
  [
    "a Zcash URI fills in its address and amount",
    "ZEC",
    zcash("amount=1.5"),
    { kind: "fill", address: ZCASH, amount: "1.5" },
  ],
  [
    "a form without a chain gets it from the code, along with the amount",
    undefined,
    bitcoin("amount=0.5"),
    { kind: "fill", chain: "bitcoin", amount: "0.5" },
  ],
  [
    "a form without a chain rejects an unknown one",
    undefined,
    `ethereum:${EVM}@137`,
    { kind: "unknownNetwork" },
  ],
] as const)("scanning in a form: %s", (_, chainType, text, expected) => {
  // Only the listed properties are compared. A row that expects just { kind: "fill" } therefore
  // says nothing about the address or amount that come with it.
  expect(onField(text, chainType)).toMatchObject(expected);
});
