// A device's cloud folder with wallet backups, for development and tests. None of the devices that the wallet is built
// for has one.
import { generateMnemonic } from "@scure/bip39";
import { wordlist } from "@scure/bip39/wordlists/english.js";
import { z } from "zod";
import { decryptFile, unencryptedFile, encryptFile } from "../cloud/backupFile";
import { type Call, type ServiceContext, Reply } from "../service";

/** The password of the encrypted sample backups. */
const PASSWORD = "cloud-2718";

/**
 * The text of each file by its name.
 */
type Files = Record<string, string>;
type FolderState = {
  isDown: boolean;
  /** Created on first use, since encryption takes a while. */
  files?: Files;
};

/**
 * Each call makes a new random account. 256 bits of entropy give a mnemonic of 24 words, stored as
 * a list.
 */
const newAccount = (name: string, privacyLevel = "pseudonym") => ({
  accountType: "DAZ",
  name,
  networkMode: "MAIN_NET",
  privacyLevel,
  mnemonic: generateMnemonic(wordlist, 256).split(" "),
});

const ADDRESS = "0xde0b295669a9fd93d5f28d9ec85e40f4cb697bae";

/**
 * The samples cover different cases: an encrypted backup with two accounts and contacts, an
 * encrypted one with a single account, and an unencrypted one.
 */
function sampleFiles(): Files {
  // Shared by the first two backups with the same mnemonic, so restoring both meets an account
  // that is already there.
  const daily = newAccount("Daily");
  const contacts = [
    { nickname: "Edith", address: ADDRESS, note: "Rent" },
    { nickname: "Finn", address: `0x${"5a".repeat(20)}` },
  ];
  const withContacts = {
    version: 3,
    createdAt: "2026-03-14T09:26:53.000Z",
    accounts: [daily, newAccount("Savings", "fullprivacy")],
    addressBook: [{ chainType: "ETH", networkMode: "MAIN_NET", contacts }],
  };
  const byHand = { version: 3, createdAt: "2026-01-31T18:00:00.000Z", accounts: [daily] };
  const older = {
    version: 3,
    createdAt: "2025-11-05T07:30:00.000Z",
    accounts: [newAccount("First")],
  };
  return {
    "norvane-wallet-MAIN_NET-auto.backup": encryptFile(withContacts, PASSWORD),
    "norvane-wallet-MAIN_NET.backup": encryptFile(byHand, PASSWORD),
    "norvane-wallet.backup": unencryptedFile(older),
  };
}

const putSchema = z.strictObject({ name: z.string().min(1), text: z.string() });
const outageSchema = z.strictObject({ down: z.boolean() });
/**
 * The default password lets the encrypted samples be opened by name alone.
 */
const openSchema = z.strictObject({ name: z.string(), password: z.string().default(PASSWORD) });

export function cloudFolder({ route, keep }: ServiceContext) {
  const state = keep<FolderState>("cloudFolder", () => ({ isDown: false }));
  // Returns a new map each time, so a change to it counts only once it is passed to `save`.
  const files = (): Map<string, string> => {
    // Tests for a missing record, not an empty one: after the last file is deleted, an empty
    // object remains, and the samples don't come back.
    if (!state.value.files) state.set({ ...state.value, files: sampleFiles() });
    return new Map(Object.entries(state.value.files ?? {}));
  };
  const save = (next: Map<string, string>) =>
    state.set({ ...state.value, files: Object.fromEntries(next) });

  /** The name is only a key, never a path. */
  const fileRoute = (verb: string, answer: (name: string, call: Call) => unknown) =>
    route(`${verb} /net/cloud/file`, (call) => {
      // An outage affects only the file routes. The control functions below still read and write,
      // so a test can prepare files meanwhile.
      if (state.value.isDown) return new Reply(503, { error: "The cloud can't be reached." });
      return answer(call.query.get("name") ?? "", call);
    });
  route("GET /net/cloud", () => ({ available: !state.value.isDown }));
  // A missing file is not an error: the answer has null as its text.
  fileRoute("GET", (name) => ({ text: files().get(name) ?? null }));
  fileRoute("PUT", (name, { body }) => {
    // The body is parsed before `save` runs, so an invalid one leaves the folder unchanged. An
    // existing file of that name is replaced.
    save(files().set(name, z.object({ text: z.string() }).parse(body).text));
    return {};
  });
  fileRoute("DELETE", (name) => {
    const left = files();
    // Deleting a name that doesn't exist changes nothing and still succeeds.
    left.delete(name);
    save(left);
    return {};
  });

  return {
    put(input: z.input<typeof putSchema>) {
      const { name, text } = putSchema.parse(input);
      save(files().set(name, text));
    },
    list: () => [...files()].map(([name, text]) => ({ name, text })),
    outage: (input: z.input<typeof outageSchema>) =>
      state.set({ ...state.value, isDown: outageSchema.parse(input).down }),
    /** Decrypts a backup. */
    open(input: z.input<typeof openSchema>) {
      const { name, password } = openSchema.parse(input);
      return decryptFile(files().get(name) ?? "", password);
    },
  };
}
