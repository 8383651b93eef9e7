// A device's cloud folder with backups of the wallet, for developers and tests: no device that the wallet is built for
// has one.
import { generateMnemonic } from "@scure/bip39";
import { wordlist } from "@scure/bip39/wordlists/english.js";
import { z } from "zod";
import { decryptFile, plain, encryptFile } from "../cloud/backupFile";
import { type Call, type Desk, Reply } from "../service";

/** Of the backups that a new network holds. */
const PASSWORD = "cloud-2718";

type Files = Record<string, string>;
type Book = {
  isDown: boolean;
  /** Made when somebody first looks: sealing takes a while. */ files?: Files;
};

const newAccount = (name: string, privacyLevel = "pseudonym") => ({
  accountType: "DAZ",
  name,
  networkMode: "MAIN_NET",
  privacyLevel,
  mnemonic: generateMnemonic(wordlist, 256).split(" "),
});

const ADDRESS = "0xde0b295669a9fd93d5f28d9ec85e40f4cb697bae";

function firstFiles(): Files {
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
    "norvane-wallet.backup": plain(older),
  };
}

const putOrder = z.strictObject({ name: z.string().min(1), text: z.string() });
const outageOrder = z.strictObject({ down: z.boolean() });
const openOrder = z.strictObject({ name: z.string(), password: z.string().default(PASSWORD) });

export function cloudFolder({ route, keep }: Desk) {
  const book = keep<Book>("cloudFolder", () => ({ isDown: false }));
  const files = (): Map<string, string> => {
    if (!book.value.files) book.set({ ...book.value, files: firstFiles() });
    return new Map(Object.entries(book.value.files ?? {}));
  };
  const save = (next: Map<string, string>) =>
    book.set({ ...book.value, files: Object.fromEntries(next) });

  /** Names are keys and never paths. */
  const answering = (verb: string, answer: (name: string, call: Call) => unknown) =>
    route(`${verb} /net/cloud/file`, (call) => {
      if (book.value.isDown) return new Reply(503, { error: "The cloud can't be reached." });
      return answer(call.query.get("name") ?? "", call);
    });
  route("GET /net/cloud", () => ({ available: !book.value.isDown }));
  answering("GET", (name) => ({ text: files().get(name) ?? null }));
  answering("PUT", (name, { body }) => {
    save(files().set(name, z.object({ text: z.string() }).parse(body).text));
    return {};
  });
  answering("DELETE", (name) => {
    const left = files();
    left.delete(name);
    save(left);
    return {};
  });

  return {
    put(order: z.input<typeof putOrder>) {
      const { name, text } = putOrder.parse(order);
      save(files().set(name, text));
    },
    list: () => [...files()].map(([name, text]) => ({ name, text })),
    outage: (order: z.input<typeof outageOrder>) =>
      book.set({ ...book.value, isDown: outageOrder.parse(order).down }),
    /** What an encrypted file holds. */
    open(order: z.input<typeof openOrder>) {
      const { name, password } = openOrder.parse(order);
      return decryptFile(files().get(name) ?? "", password);
    },
  };
}
