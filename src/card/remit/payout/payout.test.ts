import { isRemitStatus, remitPayoutSettled } from "./payoutStatus";
import { openRFIs, rfiAnswer, validateRFIAnswer } from "./rfis";

test("a payout is unsettled only while it's pending or awaiting documents", () => {
  const settled = ["pending", "awaiting_documents", "unknown", "Pending"].map(remitPayoutSettled);
  expect(settled).toEqual([false, false, true, true]);
  expect(isRemitStatus("Pending")).toBe(false);
});

test("compliance requests take a document, a fixed value, or text, and close once approved", () => {
  const requestFor = (field?: object) => ({
    rfi_id: "1",
    status: " Pending_Check ",
    field: field && { field_name: "x", required: true, ...field },
  });
  const photo = requestFor({ field_type: " File " });
  const fixed = requestFor({ fixed_value: " I agree " });
  const plain = requestFor();
  const keys = [photo, fixed, plain].map((request) => validateRFIAnswer(request, " ", "en")?.key);
  expect(keys).toEqual(["remit:validation.uploadFirst", undefined, "remit:validation.required"]);
  expect([rfiAnswer(photo, " id "), rfiAnswer(fixed), rfiAnswer(plain, " a ")]).toEqual([
    "id",
    "I agree",
    "a",
  ]);
  expect(openRFIs({ id: "1", rfi_infos: [photo, { ...plain, status: "approved" }] })).toEqual([
    photo,
  ]);
});
