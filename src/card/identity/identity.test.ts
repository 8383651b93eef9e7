/*
 * Tests the rules behind the identity forms without rendering them: ages, required fields,
 * document types, refused values, the order of the issuers, photo sizes and country names. Most
 * cases call plain functions with made-up values. The age cases set a fake clock, the photo cases
 * replace the platform's photo functions, and the last test relies on names that stay loaded once
 * they have been requested.
 */
import { HttpError } from "@/base/http/httpError";
import { photos } from "@/platform/photos";
import {
  countriesFor,
  countryName,
  dialCodeFor,
  dialCountriesFor,
  loadCountryNames,
} from "../fields/countries";
import {
  addressProblems,
  isAdultBirthday,
  idTypeFor,
  hasTurned18,
  missingKeys,
  newIdentity,
  photoSlots,
  realDay,
  takenField,
} from "./identityForm";
import { isFirstTimeKyc, mainKycApproved, submitMainFirst } from "./kycStatus";
import { pickKycImage } from "./pickKycImage";

// Restores the clock even if an expectation fails, so that a fixed date can't leak into the next
// test.
afterEach(() => jest.useRealTimers());

// The first two rows are the 18th birthday and the day before it. In the leap day rows, the
// functions disagree about 1 March, because 2010 has no 29 February. Impossible and empty dates
// count as not old enough.
test.each([
  ["2025-06-15", "2007-06-15", true, true],
  ["2025-06-15", "2007-06-16", false, false],
  ["2028-02-29", "2010-03-01", true, false],
  ["2028-02-29", "2010-02-28", true, true],
  ["2025-06-15", "2001-02-30", false, false],
  ["2025-06-15", "", false, false],
])(
  "on %s, for a birthday on %p, isAdultBirthday returns %p and hasTurned18 returns %p",
  (now, born, one, other) => {
    // Noon in UTC is the same calendar day in nearly every time zone, so the result hardly depends
    // on the machine.
    jest.useFakeTimers({ now: new Date(`${now}T12:00:00Z`) });
    expect([isAdultBirthday(born), hasTurned18(born)]).toEqual([one, other]);
    expect(realDay("2024-02-29")).toBeDefined();
  },
);

test("each form asks for its own fields and photos", () => {
  // Nothing but the document type is filled in and no photo is chosen, so the result lists what a
  // new form still requires.
  const missing = (kind: "dezivu" | "tevau" | "screen", idType: string) =>
    missingKeys(kind, { ...newIdentity(2025), idType }, {}, photoSlots(kind, idType, undefined));
  expect(missing("dezivu", "")).toHaveLength(16);
  // "idType" is missing from this list because the test has set it. Type "2" needs no back, unlike
  // "1" below.
  expect(missing("tevau", "2")).toEqual([
    "country",
    "firstName",
    "lastName",
    "birthday",
    "gender",
    "idNumber",
    "front",
  ]);
  expect(missing("tevau", "1")).toContain("back");
  expect(missing("screen", "")).not.toContain("back");
  expect(missing("screen", "4")).toContain("back");
  expect(missing("screen", "4")).not.toContain("gender");

  // Only the back is listed as an upload here.
  const type = { code: "X", uploads: [{ field: "id_back", required: true }] };
  const { front, back, hold } = photoSlots("dezivu", "X", type);
  // The front and the photo of the user holding the document are always sent, even if the document's list omits them.
  expect([front, back, hold]).toEqual(Array(3).fill({ isShown: true, isRequired: true }));
  const plain = { code: "DLN", uploads: [] };
  expect(photoSlots("dezivu", "DLN", plain).back.isShown).toBe(false);
  // Tevau would reject a license without its back.
  expect(photoSlots("dezivu", "DLN", plain, true).back.isRequired).toBe(true);
  expect(photoSlots("dezivu", "PASSPORT", plain, true).back.isShown).toBe(false);
});

test("a chosen document type is kept when the form changes, unless it's ambiguous or not supported", () => {
  const types = ["PASSPORT", "HK_HKID", "GOVERNMENT_ISSUED_ID_CARD", "DLN"].map((code) => ({
    code,
    supported: code !== "DLN",
  }));
  const after = (idType: string) => idTypeFor("dezivu", idType, types);
  // "2" has a single supported counterpart, so it's translated. "PASSPORT" is already one of
  // Dezivu's codes and stays.
  expect([after("2"), after("PASSPORT"), after("")]).toEqual(["PASSPORT", "PASSPORT", ""]);
  // An ID card could be either of two types here, and a license isn't supported.
  expect([after("1"), after("4")]).toEqual(["", ""]);
  expect(idTypeFor("tevau", "1", types)).toBe("1");
  // If Dezivu no longer needs documents, the type changes back to Tevau's.
  expect(idTypeFor("tevau", "PASSPORT", types)).toBe("2");
});

test("invalid addresses and numbers that are already taken are recognized", () => {
  expect(addressProblems("Main Street 5-7")).toEqual([]);
  // 41 letters and a comma break two rules at once, and both are reported.
  expect(addressProblems(`${"a".repeat(41)},`)).toHaveLength(2);
  // Imitates a refusal by the server: status 400, with the explanation in the `error` field of the
  // body.
  const refused = (error: string) =>
    takenField(new HttpError("ERR_BAD_STATUS", "", { status: 400, headers: {}, data: { error } }));
  // Capital letters in the message don't matter. A text that names no known field gives undefined.
  expect(refused("The MOBILE number already exists")?.field).toBe("mobile");
  expect(refused("ID number already used")?.field).toBe("idNumber");
  expect(refused("No")).toBeUndefined();
});

test("only the main issuer's approval and errors count", async () => {
  // Dezivu is still reviewing in both cases. That only counts against the user if Dezivu is the
  // main issuer.
  expect(mainKycApproved("dezivu", "approved", "wait_audit")).toBe(false);
  expect(mainKycApproved("tevau", "approved", "wait_audit")).toBe(true);
  // A reason shows that there was an earlier attempt, even though the status says "not_submitted".
  expect(isFirstTimeKyc("not_submitted", "a reason", "")).toBe(false);
  const done: string[] = [];
  // Records the name before throwing, so `done` lists every step that was started, including
  // failed ones.
  const step =
    (name: string, fails = false) =>
    async () => {
      done.push(name);
      if (fails) throw new Error(name);
    };
  // The second issuer's error is swallowed here, so the promise resolves. Below, the main issuer
  // fails, which rejects the promise and keeps the other step from starting.
  await submitMainFirst("dezivu", { tevau: step("tevau", true), dezivu: step("dezivu") });
  await expect(
    submitMainFirst("dezivu", { tevau: step("never"), dezivu: step("main", true) }),
  ).rejects.toThrow("main");
  expect(done).toEqual(["dezivu", "tevau", "main"]);
});

// The limit applies to the longer side: the width for 1000 x 800, the height for 3000 x 4000.
// Sizes that wouldn't shrink the photo are skipped, so 1000 goes straight to 900. The small photo
// is first tried at its own size, which is the undefined entry.
test.each([
  [1000, 800, [undefined, { width: 900 }, { width: 600 }]],
  [3000, 4000, [{ height: 1600 }, { height: 1200 }, { height: 900 }, { height: 600 }]],
])(
  "a photo of %d x %d is scaled down until it fits the size limit",
  async (width, height, sides) => {
    jest.spyOn(photos, "pick").mockResolvedValue("picked");
    jest.spyOn(photos, "sizeOf").mockResolvedValue({ width, height });
    const toPng = jest.spyOn(photos, "toPng");
    // Exactly as large as the limit, which is already too much. One byte less is accepted below.
    // The message gives the limit in units of 1,048,576 bytes, hence "2".
    toPng.mockResolvedValue({ uri: "made", bytes: 2_097_152 });
    expect(await pickKycImage("library", 2_097_152)).toEqual({
      errorKey: "card:kyc.errImageSize",
      errorParams: { limit: "2" },
    });
    expect(toPng.mock.calls.map(([, side]) => side)).toEqual(sides);
    // Clearing the earlier calls lets the count below prove that the first attempt that fits ends
    // the search.
    toPng.mockClear().mockResolvedValue({ uri: "made", bytes: 2_097_151 });
    expect(await pickKycImage("library", 2_097_152)).toMatchObject({ image: { uri: "made" } });
    expect(toPng).toHaveBeenCalledTimes(1);
    // A failed conversion has its own message, separate from the one about the size.
    toPng.mockRejectedValue(new Error("no picture"));
    expect(await pickKycImage("camera")).toEqual({ errorKey: "card:kyc.errImageConvert" });
    jest.restoreAllMocks();
  },
);

test("country names and calling codes are available once their language is loaded", async () => {
  // This has to come before the loading, since an unloaded language gives an empty list.
  expect(countriesFor("en-US")).toEqual([]);
  await loadCountryNames("en-US");
  await loadCountryNames("zh-HK");
  // toBe compares identity: both English regions share one list. In the same way, loading "zh-HK"
  // also makes the names for "zh-CN" available.
  expect(countriesFor("en-GB")).toBe(countriesFor("en-US"));
  expect([countryName("DE", "en-US"), countryName("DE", "zh-CN")]).toEqual(["Germany", "德国"]);
  // Spaces and lower case are tolerated, but a three-letter code isn't recognized.
  expect([dialCodeFor(" de "), dialCodeFor("deu")]).toEqual(["49", undefined]);
  expect(dialCountriesFor("en-US").find(({ code }) => code === "HK")?.dialCode).toBe("852");
});
