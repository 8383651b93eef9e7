/*
 * Checks how addresses are classified, cleaned up after copying and shortened for display. The
 * tables pair each input with its expected result, including near misses that differ from a valid
 * address by one character. Privacy levels and input limits are checked together, since both
 * follow from the same account.
 */
import {
  getDAZAccountPrivacyLevel,
  getMaxUtxoPerTransaction,
  inferPrivacyLevelFromAddress,
  isDAZFullPrivacyAddress,
  isDAZPseudonymAddress,
  isDAZPseudonymCTAddress,
  isLegacyAddress,
  truncateWalletAddress,
  withoutInvisible,
} from "./addresses";

const rest = "a".repeat(128);

/**
 * Joins the names of all matchers that accept the address, so a single name also proves that the
 * others reject it. An empty string means that none matched.
 */
const kindsOf = (address: string) =>
  Object.entries({
    full: isDAZFullPrivacyAddress,
    pseudonym: isDAZPseudonymAddress,
    pseudonymCT: isDAZPseudonymCTAddress,
    legacy: isLegacyAddress,
  })
    .filter(([, is]) => is(address))
    .map(([kind]) => kind)
    .join();

test.each([
  [`kel01205${rest}`, "full", "fullprivacy"],
  [`KEL01005${rest.toUpperCase()}`, "full", "fullprivacy"],
  [`0xkel01205${rest}`, "full", "fullprivacy"],
  [`kel01206${rest}`, "pseudonym", "pseudonym"],
  [`kel01006${rest}`, "pseudonym", "pseudonym"],
  [`kel01207${rest}`, "pseudonymCT", "pseudonym"],
  [`0xkel01007${rest}`, "pseudonymCT", "pseudonym"],
  [`KEL3${rest}`, "legacy", undefined],
  [`kel1${rest}`, "legacy", undefined],
  // Exactly 128 characters must follow the prefix. A leading "0x" doesn't count.
  [`kel01205${rest.slice(1)}`, "", undefined],
  [`kel01205${rest}a`, "", undefined],
  [`0xkel01205${rest}aa`, "", undefined],
  [`kel01205${rest}\n`, "", undefined],
  [` kel01205${rest}`, "", undefined],
  [`kel01208${rest}`, "", undefined],
])("%s has kind %p and privacy level %p", (address, kind, level) => {
  expect(kindsOf(address)).toBe(kind);
  expect(inferPrivacyLevelFromAddress(address)).toBe(level);
});

test.each([
  [
    "the account's own level, not its address",
    { privacyLevel: "pseudonym", shortAddress: `kel01205${rest}` },
    100,
  ],
  ["a full-privacy address", { shortAddress: `kel01205${rest}` }, 4],
  ["a pseudonym-CT address", { shortAddress: `kel01207${rest}` }, 100],
  ["a legacy address", { shortAddress: `kel3${rest}` }, 100],
  ["the defaults if there's no account", undefined, 100],
] as const)("the input limit and the privacy level come from %s", (_, account, limit) => {
  expect(getMaxUtxoPerTransaction(account)).toBe(limit);
  // A limit of 4 inputs goes with full privacy and 100 with pseudonym, so the table needs no
  // column for the level.
  expect(getDAZAccountPrivacyLevel(account)).toBe(limit === 4 ? "fullprivacy" : "pseudonym");
});

// "2" in front of this address makes another valid one.
const SOLANA = "vVj5LQoktaCgiNHAoYPYNLYizSKF76JdgB12dnUxegW";

// In the first row, 60 and 68 characters join to the required 128. In the third, "2" is shorter
// than 8 characters and the joined text is a valid address, so the text stays as it was. In the
// last, the parts have 20 and 23 characters and neither is an address, so they are joined.
test.each([
  [`kel01205${"a".repeat(60)}\r\n${"a".repeat(68)}\u200E `, `kel01205${rest}`],
  [`\u202A${SOLANA}\n`, SOLANA],
  [`2\t${SOLANA}`, `2\t${SOLANA}`],
  [
    `2 ${SOLANA.slice(0, 20)}\n${SOLANA.slice(20)}`,
    `2 ${SOLANA.slice(0, 20)}\n${SOLANA.slice(20)}`,
  ],
  [`${SOLANA.slice(0, 20)}\n${SOLANA.slice(20)}`, SOLANA],
])("%j is read as %j", (copied, address) => {
  expect(withoutInvisible(copied)).toBe(address);
});

test("an address is cut in the middle only if that makes it shorter", () => {
  // The default cut leaves 12 + 3 + 8 = 23 characters, so 23 stay whole and 24 are cut.
  expect(truncateWalletAddress("x".repeat(23))).toBe("x".repeat(23));
  expect(truncateWalletAddress("abcdefghijklmnopqrstuvwx")).toBe("abcdefghijkl...qrstuvwx");
  // With `end` at 0, nothing may follow the ellipsis.
  expect(truncateWalletAddress("abcdefghijkl", 4, 0)).toBe("abcd...");
  expect(truncateWalletAddress("abcdefghijkl", 6, 4, "…", 11)).toBe("abcdef…ijkl");
  expect(truncateWalletAddress()).toBe("");
});
