// Runs the phone's bundle (built without bytecode) in this process as a phone would, and walks through the app:
// `walk.ts BUNDLE LOCAL_NETWORK FRIEND DEVICE`. The file DEVICE holds what the phone has saved. If there's no such
// file, the walk creates a wallet. Otherwise it opens the saved wallet, and pays the address FRIEND and others.
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { runInThisContext } from "node:vm";
import { createFakeRenderer, type FakeRenderer } from "./fakeRenderer";
import { removeMissingGlobals } from "./engine";
import { type Device, installNativeModules } from "./nativeModules";

const PASSCODE = "314159";

async function makeWallet({ see, press, type, texts }: FakeRenderer, { storage, files }: Device) {
  await press("Skip");
  await press("Next");
  await press("Create a new account");
  for (const step of ["Create Passcode", "Confirm Passcode"]) {
    await see(step);
    await type(step, PASSCODE);
  }
  await press("Confirm");
  await press("Skip");
  await type("Name", "Savings");
  await press("Create");

  await see("Write down these 24 words");
  const shown = texts();
  const words = Array.from(
    { length: 24 },
    (_, index) => shown[shown.indexOf(`${index + 1}`) + 1] ?? "",
  );
  await press("I have safely backed up my recovery secret");
  await press("Continue");
  await see("must match");
  for (const name of texts().filter((text) => text.startsWith("Word #"))) {
    await type(name, words[Number(name.slice(6)) - 1] ?? "");
  }
  await press("Verify");
  await see("Account created.");
  await press("Done");
  await see("1,000.00");

  const plainText = [...storage.values(), ...files.values()].join();
  const phrase = new RegExp(words.join("\\W+"));
  if (phrase.test(plainText)) throw new Error("The recovery phrase is stored unencrypted.");
}

const consoleLines: string[] = [];

/** What a newcomer sees on each tab once its services have responded. */
const TABS = {
  Vexa: "Linked to KELV Recovery Secret",
  // The total is complete once all six chains have responded.
  "Other Assets": "≈ $13,507.50",
  "Zovid & Ivuv": "Token Balances",
  "Mining Pools": "Register or log in",
  Card: "Verify your email",
  Norvane: "1,000.00",
};

type Transfer = { asset?: string; symbol: string; amount: string; to: string };

const EVM_FRIEND = `0x${"5".repeat(40)}`;
const SOLANA_FRIEND = "GmaDrppBC7P5ARKV8g3djiwP89vz1jLK23V2GBjuAEGB";
const BITCOIN_FRIEND = "bc1qrcl29p79agjrjnd2quk2s9u9jypu4lr3p7cjle";

/** One for each way of signing, since each has libraries of its own. */
const ON_OTHER_CHAINS: readonly Transfer[] = [
  { asset: "ETH Ethereum", symbol: "ETH", amount: "0.1", to: EVM_FRIEND },
  { asset: "TRX TRON", symbol: "TRX", amount: "5", to: "TJRabPrwbZy45sbavfcjinPJC18kjpRTv8" },
  { asset: "SOL Solana", symbol: "SOL", amount: "0.5", to: SOLANA_FRIEND },
  { asset: "BTC Bitcoin", symbol: "BTC", amount: "0.01", to: BITCOIN_FRIEND },
  { asset: "ZEC Zcash", symbol: "ZEC", amount: "0.1", to: "t1VmmGiyjVNeCjxDZzg7vZmd99WyzVby9yC" },
];

/** Starts on the current tab, and returns to it. */
async function pay({ see, press, type }: FakeRenderer, { asset, symbol, amount, to }: Transfer) {
  await press("Send");
  if (asset) {
    await press("Select Asset...");
    await press(asset);
  }
  await type("Recipient's address", to);
  await type(`Amount of ${symbol}`, amount);
  for (const button of ["Send", "Continue", "Confirm"]) await press(button);
  await see("Transaction Submitted");
  await press(symbol === "KELV" ? "Back to home" : "Back to Wallet");
}

async function openWallet(renderer: FakeRenderer, friend: string) {
  const { see, press } = renderer;
  await see("1,000.00");
  for (const [tab, content] of Object.entries(TABS)) {
    await press(tab);
    await see(content);
  }
  // Of all the libraries, the one that connects DApps is the pickiest about its environment.
  await press("Settings");
  await press("DApps");
  await see("No active sessions");
  const hasStarted = () => consoleLines.some((line) => line.includes("stale pairing(s)"));
  for (let attempt = 0; !hasStarted(); attempt += 1) {
    if (attempt === 600)
      throw new Error(
        `The library that connects DApps never started: ${consoleLines.slice(-5).join("\n")}`,
      );
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  await press("Back");
  await press("Back");

  await pay(renderer, { symbol: "KELV", amount: "1", to: friend });
  await press("Vexa");
  await see(TABS.Vexa);
  await pay(renderer, { symbol: "VEXA", amount: "0.1", to: EVM_FRIEND });
  await press("Other Assets");
  await see("6 chains");
  for (const transfer of ON_OTHER_CHAINS) await pay(renderer, transfer);
}

async function main() {
  const [bundle = "", localNetwork = "", friend = "", stateFile = ""] = process.argv.slice(2);
  const { exit } = process;
  const { log } = console;
  const isNew = !existsSync(stateFile);
  const saved = isNew ? {} : (JSON.parse(readFileSync(stateFile, "utf8")) as Record<string, []>);
  const device: Device = {
    storage: new Map(saved.storage),
    secrets: new Map(saved.secrets),
    files: new Map(saved.files),
    errors: [],
  };
  const code = readFileSync(bundle, "utf8");
  const renderer = createFakeRenderer();
  removeMissingGlobals();
  installNativeModules(device, renderer, localNetwork);
  Object.assign(globalThis, { nativeLoggingHook: (line: string) => consoleLines.push(line) });
  try {
    runInThisContext(code, { filename: "app.js" });
    runInThisContext(`RN$AppRegistry.runApplication("main", { rootTag: 1, fabric: true }, 1)`);
    await (isNew ? makeWallet(renderer, device) : openWallet(renderer, friend));
  } catch (error) {
    device.errors.unshift(error instanceof Error ? String(error.stack) : String(error));
  }
  if (device.errors.length > 0) {
    log(device.errors.join("\n"));
    exit(1);
  }
  const { errors: _, ...rest } = device;
  const entries = Object.entries(rest).map(([name, values]) => [name, [...values]]);
  writeFileSync(stateFile, JSON.stringify(Object.fromEntries(entries)));
  exit(0);
}

void main();
