// Both issuers' identity checks.
import { z } from "zod";
import type { Call, ServiceContext } from "../service";
import { parseForm, seeOther, webPage } from "../webPage";
import { type CardState, type CardStates, type Check, iso, type Issuer, type User } from "./state";
import { networkOf, newToken, type CardAuth, reject } from "./auth";
import { readUpload } from "./uploads";

/**
 * Lets a user send identity papers to either of two card issuers and plays the issuers' answers. A
 * submission ends in `submit`, which stores a check with its first waiting status; `advanceChecks`
 * later moves it on one step per call, and a stored reason turns that step into a rejection. The
 * Tevau check stops at "liveness_required" until the user opens a scan link and answers its page,
 * while the Dezivu check reaches its end by steps alone. Both checks lie side by side in
 * `user.checks`, and `isChecked` reads the one that belongs to the user's provider.
 */
const MAX_BYTES = { tevau: 10 * 1024 * 1024, dezivu: 2 * 1024 * 1024 };
const SCAN_MS = 5 * 60_000;

/** Where applicants can live. Dezivu rejects residents and citizens of the last country. */
const REGIONS: Record<string, { name: string; dial: string; cities: string[] }> = {
  DE: { name: "Germany", dial: "49", cities: ["Berlin", "Hamburg"] },
  ES: { name: "Spain", dial: "34", cities: ["Madrid", "Sevilla"] },
  FR: { name: "France", dial: "33", cities: ["Lyon", "Paris"] },
  GB: { name: "United Kingdom", dial: "44", cities: ["Leeds", "London"] },
  HK: { name: "Hong Kong", dial: "852", cities: ["Kowloon", "Sha Tin"] },
  IT: { name: "Italy", dial: "39", cities: ["Milano", "Roma"] },
  KR: { name: "South Korea", dial: "82", cities: ["Busan", "Seoul"] },
  PH: { name: "Philippines", dial: "63", cities: ["Cebu", "Manila"] },
  SG: { name: "Singapore", dial: "65", cities: ["Singapore"] },
  US: { name: "United States", dial: "1", cities: ["Chicago", "New York"] },
  AQ: { name: "Antarctica", dial: "672", cities: ["McMurdo"] },
};
const BLOCKED = ["AQ"];

const upload = (field: string, required = true) => ({ field, required });
/**
 * Sent to the client as it stands and also read by the Dezivu submission, which demands the photos
 * listed for the chosen type. A change here therefore changes both what is shown and what is
 * enforced.
 */
const REQUIREMENTS = {
  maximum_file_size_bytes: MAX_BYTES.dezivu,
  document_types: [
    { code: "PASSPORT", label: "Passport", supported: true, uploads: ["id_front", "id_hold"] },
    {
      code: "HK_HKID",
      label: "HKID",
      supported: true,
      uploads: ["id_front", "id_back", "id_hold"],
    },
    {
      code: "GOVERNMENT_ISSUED_ID_CARD",
      label: "ID card",
      supported: true,
      uploads: ["id_front", "id_back", "id_hold"],
    },
    { code: "DLN", label: "Driver's license", supported: true, uploads: ["id_front", "id_hold"] },
    { code: "VOTER_ID", label: "Voter ID", supported: false, uploads: ["id_front"] },
  ].map((type) => ({ ...type, uploads: type.uploads.map((field) => upload(field)) })),
};

/**
 * Counts in UTC, and the 18th birthday itself is enough. Someone born on 2004-02-29 comes of age
 * on 2022-03-01, because the date rolls over in a year without that day. An unreadable date counts
 * as under age.
 */
const isAdult = (birthday: string): boolean => {
  const day = new Date(`${birthday}T00:00:00Z`);
  if (Number.isNaN(day.getTime())) return false;
  day.setUTCFullYear(day.getUTCFullYear() + 18);
  return day.getTime() <= Date.now();
};

/**
 * "liveness_failed" is left out on purpose of the flow: that user gets a new scan link instead of
 * sending the papers again.
 */
const canResubmit = ({ status }: Check) =>
  ["", "not_submitted", "rejected", "reject"].includes(status);

/** Status changes that need no action by the user. */
const NEXT: Record<Issuer, Record<string, string>> = {
  tevau: { submitting: "pending", pending: "liveness_required" },
  dezivu: { submitting: "wait_audit", wait_audit: "under_review", under_review: "pass_audit" },
};
const REJECTED = { tevau: "rejected", dezivu: "reject" };
export const PASSED = { tevau: "approved", dezivu: "pass_audit" };

export const isChecked = ({ provider, checks }: User): boolean =>
  checks[provider].status === PASSED[provider];

/**
 * Moves each issuer's check by at most one step and tells whether anything changed. A good Dezivu
 * check needs two calls after `submit`: "wait_audit" to "under_review", then "pass_audit".
 */
export function advanceChecks({ checks }: User): boolean {
  let hasChanged = false;
  for (const issuer of ["tevau", "dezivu"] as const) {
    const check = checks[issuer];
    const next = NEXT[issuer][check.status];
    // Statuses without a successor stay put, among them the final ones and "liveness_required",
    // which only the scan page can change.
    if (!next) continue;
    // The reason is known from the submission on but takes effect here, so a doomed Dezivu check
    // goes from "wait_audit" straight to "reject".
    const isBad = check.reason !== undefined && check.status !== "submitting";
    check.status = isBad ? REJECTED[issuer] : next;
    hasChanged = true;
  }
  return hasChanged;
}

const checkJson = ({ status, reason }: Check) => ({
  kyc_status: status,
  // The issuer gives the reason only once the check has failed.
  reason: canResubmit({ status }) || status === "liveness_failed" ? reason : undefined,
});

export function identityRoutes(
  { route }: ServiceContext,
  states: CardStates,
  { userRoute }: CardAuth,
) {
  // Shared last step of both submissions. It has no await, so no other request can slip in between
  // the search for duplicates and the write.
  const submit = (state: CardState, user: User, issuer: Issuer, given: Omit<Check, "status">) => {
    // Each refused attempt uses up one unit of `busy`: with 2, two submissions get 429 and the
    // third goes through.
    if (state.busy > 0) {
      state.busy -= 1;
      reject(429, "Too many requests. Try again in ten seconds.");
    }
    if (!canResubmit(user.checks[issuer])) reject(409, "The papers were sent already.");
    for (const other of Object.values(state.users)) {
      // Skipping the user himself lets him send the same document again after a rejection.
      if (other === user) continue;
      const { mobile, document } = other.checks[issuer];
      // Tevau submissions carry no mobile number; without the first test, two missing numbers
      // would count as equal.
      if (given.mobile && mobile === given.mobile) reject(400, "Mobile number already exists");
      if (document === given.document) reject(400, "ID number already used");
    }
    // Replaces the whole check, so a reason left from an earlier attempt is gone. Both first
    // statuses have a successor in `NEXT`.
    user.checks[issuer] = { ...given, status: issuer === "tevau" ? "pending" : "wait_audit" };
    return checkJson(user.checks[issuer]);
  };
  // The last name "Reject", in any case, makes the check fail at its next step.
  const reasonFor = (lastName: string) =>
    lastName.toLowerCase() === "reject" ? "The photo can't be read." : undefined;

  userRoute("GET /visa/tevau/cardholder", ({ user }) => ({
    exists: user.hasCardholder,
    cardholder: user.hasCardholder
      ? {
          kyc_status: checkJson(user.checks.tevau).kyc_status,
          kyc_reason: checkJson(user.checks.tevau).reason,
        }
      : undefined,
  }));
  userRoute("POST /visa/tevau/cardholder", ({ user }) => {
    if (user.hasCardholder) reject(409, "The cardholder exists.");
    user.hasCardholder = true;
  });
  userRoute("POST /visa/tevau/kyc", async ({ state, user }, call) => {
    if (!user.hasCardholder) reject(400, "There is no cardholder yet.");
    const { text, photo } = await readUpload(call, MAX_BYTES.tevau);
    const type = text("identity_card_type");
    // These values are read but not kept; the stored check holds the document number and the
    // reason.
    text("country_area");
    text("first_name_en");
    text("identity_card_validity_time");
    const reason = reasonFor(text("last_name_en"));
    if (!isAdult(text("birthday"))) reject(400, "The cardholder is not 18 years old.");
    await photo("identity_front");
    // The back of the document is demanded for each type but "2".
    if (type !== "2") await photo("identity_back");
    return submit(state, user, "tevau", { document: text("identity_card"), reason });
  });
  userRoute("POST /visa/tevau/kyc/check", ({ user }) => checkJson(user.checks.tevau));
  userRoute("POST /visa/tevau/kyc/liveness-url", ({ user, network }, { origin }) => {
    // The prefix covers "liveness_required" and "liveness_failed", so a failed scan can be
    // repeated.
    if (!user.checks.tevau.status.startsWith("liveness")) reject(409, "No face scan is due.");
    // A user has one scan at a time: a new link overwrites the token of the previous one, which
    // then finds nobody.
    user.scan = { token: newToken(), expiresAt: Date.now() + SCAN_MS };
    return {
      verification_url: `${origin}/net/${network}/card/scan/${user.scan.token}`,
      expires_at: iso(user.scan.expiresAt),
    };
  });

  // Finds the user by the token in the path, among the users of that network alone. An unknown,
  // replaced, used or expired token gives undefined.
  const findScan = (call: Call) => {
    const network = networkOf(call);
    const { token } = call.params;
    const user = Object.values(states.of(network).users).find(({ scan }) => scan?.token === token);
    return user && user.scan!.expiresAt > Date.now() ? { network, user } : undefined;
  };
  // Showing the page leaves the scan untouched, so it can be reloaded until it expires. The form
  // names no action and therefore posts to this same path.
  route("GET /net/:network/card/scan/:token", (call) =>
    findScan(call)
      ? webPage({
          title: "Face verification",
          body: `<form method="post"><p>This is the issuer's page. What does the camera see?</p>
<button name="result" value="pass">The person on the document</button>
<button name="result" value="fail">Someone else</button></form>`,
        })
      : webPage({ title: "This link has expired", body: "", status: 410 }),
  );
  route("POST /net/:network/card/scan/:token", (call) => {
    const found = findScan(call);
    // Leads the browser back to the page above, where the same lookup fails and the 410 answer
    // appears.
    if (!found) return seeOther(call.path);
    const { user, network } = found;
    const hasPassed = parseForm(call).result === "pass";
    // The spread keeps the document number, which `submit` still needs to compare with those of
    // other users.
    user.checks.tevau = {
      ...user.checks.tevau,
      status: hasPassed ? "approved" : "liveness_failed",
      reason: hasPassed ? undefined : "The face does not match the document.",
    };
    // Ends the scan after one answer, whether it passed or failed.
    user.scan = undefined;
    states.save(network);
    return webPage({
      title: hasPassed ? "Verified" : "Not verified",
      body: "<p>Close this page and return to the app.</p>",
    });
  });

  userRoute("GET /visa/dezivu/kyc", ({ user }) => checkJson(user.checks.dezivu));
  userRoute("POST /visa/dezivu/kyc", async ({ state, user }, call) => {
    const { text, photo } = await readUpload(call, MAX_BYTES.dezivu);
    for (const name of ["first_name", "town", "address", "post_code", "gender", "issue_date"]) {
      text(name);
    }
    const reason = reasonFor(text("last_name"));
    if (!isAdult(text("birthday"))) reject(400, "The applicant is not 18 years old.");
    // One blocked code is enough, be it the residence or the nationality.
    if ([text("country"), text("nationality")].some((code) => BLOCKED.includes(code))) {
      reject(403, "This country is not accepted.");
    }
    const type = REQUIREMENTS.document_types.find(({ code }) => code === text("id_type"));
    // An unknown type has no uploads, so the fallback refuses the request before a photo is asked
    // for.
    for (const { field, required } of type?.uploads ?? reject(400, "id_type is unknown")) {
      if (required) await photo(field);
    }
    // Joined into one string, as in "+49 1701234", which `submit` compares exactly.
    const mobile = `+${text("area_code")} ${text("mobile")}`;
    return submit(state, user, "dezivu", { mobile, document: text("id_number"), reason });
  });
  userRoute("GET /visa/dezivu/regions", () =>
    Object.entries(REGIONS).map(([code, { name }]) => ({ code, name })),
  );
  // A missing or unknown region gives an empty list, not an error. "Sha Tin" gets the code
  // "SHA_TIN".
  userRoute("GET /visa/dezivu/cities", (_, { query }) =>
    (REGIONS[query.get("region") ?? ""]?.cities ?? []).map((name) => ({
      code: name.toUpperCase().replace(" ", "_"),
      name,
    })),
  );
  userRoute("GET /visa/dezivu/mobile-area-codes", () =>
    Object.values(REGIONS).map(({ name, dial }) => ({ code: dial, name })),
  );
  userRoute("GET /visa/dezivu/kyc/blocked-countries", () => ({
    residence: BLOCKED,
    nationality: BLOCKED,
  }));
  // JSON drops undefined members, so null keeps `waitlist` in the answer.
  userRoute("GET /visa/dezivu/kyc/waitlist", ({ user }) => ({ waitlist: user.waitlist ?? null }));
  userRoute("POST /visa/dezivu/kyc/waitlist", ({ user }, { body }) => {
    user.waitlist = z.object({ nationality: z.string(), residence: z.string() }).parse(body);
    return { waitlist: user.waitlist };
  });
  userRoute("GET /visa/kyc/requirements", () => REQUIREMENTS);
}
