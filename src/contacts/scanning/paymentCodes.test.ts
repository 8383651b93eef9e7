import { base64ToString } from "@/base/memo/memo";
import {
  bridgeInsufficientBalance,
  bridgeSenderMismatch,
  bridgeSummaryParams,
  bridgeVexaGate,
  buildKelvBridgeScanResult,
  parseKelvBridgeQr,
  type KelvBridgeMemo,
} from "@/chain/wallet/scanning/bridgeCode";
import { resolvePaymentRequest } from "@/chain/wallet/scanning/paymentRequest";

const memo: KelvBridgeMemo = { from: "kel1A", to: "0xkel1b", recipient: "0xAB", value: "1.5" };

test.each([
  ["7", "notJson"],
  ["{", "notJson"],
  ['{"amount":1}', "missingMemo"],
  [JSON.stringify({ memo: { ...memo, value: 1.5 } }), "invalid"],
  [JSON.stringify({ memo: { ...memo, to: "" } }), "invalid"],
  [JSON.stringify({ memo }), "ok"],
])("parsing %s as a bridge code: %s", (text, kind) => {
  expect(parseKelvBridgeQr(text).kind).toBe(kind);
});

test("a bridge code only works for its payer and layer-2 account, unless it bridges back to KELV", () => {
  expect(bridgeSenderMismatch(memo, "KEL1a")).toBe(false);
  expect(bridgeSenderMismatch(memo, "kel1c")).toBe(true);
  expect(bridgeVexaGate(memo, "0xab")).toBeNull();
  expect(bridgeVexaGate(memo, "0xcd")?.reason).toBe("mismatch");
  expect(bridgeVexaGate(memo, undefined)?.reason).toBe("notLinked");
  const back = { ...memo, action: "native_to_kelv:7" };
  expect(bridgeSenderMismatch(back, "kel1c")).toBe(false);
  expect(bridgeVexaGate(back, undefined)).toBeNull();
  expect(bridgeVexaGate({ ...memo, action: "native_to_kelvin" }, undefined)).not.toBeNull();
});

test("a bridge payment is rounded down to whole sub-units, and its memo contains the same amount", () => {
  const scanned = buildKelvBridgeScanResult({ ...memo, value: "01.123456789" });
  const params = bridgeSummaryParams(scanned!, "0.02");
  expect(params).toMatchObject({
    amount: "1.1234567",
    gasFee: "200000",
    receiveAddress: { address: "0xkel1b" },
    sendValue: { address: "kel1b", amount: "11234567" },
  });
  expect(JSON.parse(base64ToString(params!.txMemo!))).toEqual({ ...memo, value: "0x11234567" });
  expect(bridgeSummaryParams(buildKelvBridgeScanResult({ ...memo, value: "0" })!, "1")).toBeNull();
  expect(buildKelvBridgeScanResult({ ...memo, value: "1e3" })).toBeNull();
  expect(bridgeInsufficientBalance("1.5", "0.02", "15200000")).toBe(true);
  expect(bridgeInsufficientBalance("1.5", "0.02", "15200001")).toBe(false);
});

const request = { recipient: "0xkel1b", amountOfKelv: "0.57", amountOfGasFee: 0.02 };
const payer = { shortAddress: "abc", spendable: "100000000" };
const read = async (changes: object, by = payer) => {
  const result = await resolvePaymentRequest(JSON.stringify({ ...request, ...changes }), by);
  return result.kind === "rejected" ? result.text.replace(/^.*\./, "") : result.params;
};

afterEach(() => jest.restoreAllMocks());

test.each([
  [{ recipient: "" }, "thisQRCodeIsInvalid"],
  [{ amountOfKelv: "abc" }, "thisQRCodeIsInvalid"],
  [{ amountOfKelv: "-1" }, "thisQRCodeIsInvalid"],
  [{ amountOfKelv: "0.00000001" }, "thisQRCodeIsInvalid"],
  [{ amountOfGasFee: "0x1" }, "thisQRCodeIsInvalid"],
  [{ amountOfGasFee: 0.0049 }, "gasFeeInsufficient"],
  [{ amountOfGasFee: 0.11 }, "gasFeeInsufficient"],
  [{ amountOfKelv: 9.98 }, "insufficientBalance"],
  [{ memo: "abcde" }, "invalidMemoData"],
  [{ senderMd5: "900150983cd24fb0d6963f7d28e17f73" }, "invalidSenderAddress"],
  // Anyone between the phone and an unencrypted URL could replace the recipient with themselves.
  [{ redirect: "http://shop.example/1" }, "cannotFetchTxData"],
])("a payment request with %j is refused: %s", async (changes, refusal) => {
  expect(await read(changes)).toBe(refusal);
});

test("a payment request's amount is converted exactly, and the data from its redirect takes precedence", async () => {
  expect(await read({ senderMd5: "900150983cd24fb0d6963f7d28e17f72", memo: "SGk=" })).toMatchObject(
    {
      gasFee: "200000",
      receiveAddress: { address: "kel1b" },
      sendValue: { address: "0xkel1b", amount: "5700000" },
      txMemo: "SGk=",
    },
  );
  const answer = (body: string) =>
    jest.spyOn(globalThis, "fetch").mockResolvedValueOnce(new Response(body));
  const redirect = "https://shop.example/1";
  answer('{"recipient":"kel1shop","callback":"https://shop.example/paid"}');
  expect(await read({ redirect })).toMatchObject({
    sendValue: { address: "kel1shop" },
    callbackMemoUrl: "https://shop.example/paid",
  });
  answer("<html>");
  expect(await read({ redirect })).toBe("cannotFetchTxData");
});
