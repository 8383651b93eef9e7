// A real EVM node, in its own process.
import { spawn } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import path from "node:path";
import { createInterface } from "node:readline";
import { baseFeeOf, firstBlockOf, type Genesis } from "./genesis";

/** The node's own response: a JSON-RPC result or error. */
export type NodeResponse = {
  result?: unknown;
  error?: { code: number; message: string; data?: unknown };
};

export type Anvil = {
  ask(method: string, params: unknown): Promise<NodeResponse>;
  /** Sets the base fee of the next block and all later ones, in hexadecimal. It never changes by itself. */
  setBaseFee(price: string): Promise<void>;
  /** Mines a block with the waiting transactions. `time` is in seconds. */
  mine(time: number): Promise<void>;
  /** Removes the newest block. */
  dropBlock(): Promise<void>;
  stop(): void;
};

// The package's own command would add another process between this one and the node.
function binary(): string {
  const cpu = process.arch === "x64" ? "amd64" : process.arch;
  const extension = process.platform === "win32" ? ".exe" : "";
  const name = `@foundry-rs/anvil-${process.platform}-${cpu}/bin/anvil${extension}`;
  return createRequire(path.resolve("package.json")).resolve(name);
}

/** Ends the node when the pipe to this process closes, no matter how this process ends. */
const GUARD_SCRIPT = '"$@" & read -r _; kill $!';

function run(args: string[]) {
  if (process.platform === "win32") {
    const node = spawn(binary(), args, { stdio: ["ignore", "pipe", "inherit"] });
    process.once("exit", () => node.kill());
    return { node, stop: () => node.kill() };
  }
  // In its own process group, so that Ctrl+C only reaches this process.
  const guard = spawn("sh", ["-c", GUARD_SCRIPT, "sh", binary(), ...args], {
    detached: true,
    stdio: ["pipe", "pipe", "inherit"],
  });
  return { node: guard, stop: () => guard.stdin.destroy() };
}

export async function startAnvil(genesis: Genesis): Promise<Anvil> {
  const folder = mkdtempSync(path.join(tmpdir(), "evm-"));
  const file = path.join(folder, "genesis.json");
  writeFileSync(file, JSON.stringify(firstBlockOf(genesis)));
  // With automatic mining, the node responds before the transaction's block exists. So blocks are only made on request.
  const chain = ["--no-mining", "--init", file, "--chain-id", String(genesis.chainId)];
  const { node, stop } = run(["--port", "0", "--accounts", "1", ...chain]);
  // An idle node must not keep a test or the local network from exiting.
  node.unref();

  const lines = createInterface(node.stdout);
  const url = await new Promise<string>((resolve, reject) => {
    node.once("error", reject);
    lines.once("close", () => reject(new Error("The EVM node didn't start.")));
    lines.on("line", (line) => {
      const [, found] = /^Listening on (\S+)/.exec(line) ?? [];
      if (found) resolve(`http://${found}`);
    });
  }).finally(() => rmSync(folder, { recursive: true }));

  const ask: Anvil["ask"] = async (method, params) => {
    const body = JSON.stringify({ jsonrpc: "2.0", id: 1, method, params });
    const headers = { "content-type": "application/json" };
    return (await (await fetch(url, { method: "POST", headers, body })).json()) as NodeResponse;
  };
  let baseFee = baseFeeOf(genesis);
  return {
    ask,
    async setBaseFee(price) {
      baseFee = price;
      // Set this now, not just when the block is made. Otherwise, the node would accept a transaction that offers less,
      // and then lose it.
      await ask("anvil_setNextBlockBaseFeePerGas", [price]);
    },
    async mine(time) {
      await ask("evm_setNextBlockTimestamp", [time]);
      await ask("anvil_setNextBlockBaseFeePerGas", [baseFee]);
      await ask("evm_mine", []);
    },
    async dropBlock() {
      await ask("anvil_rollback", [1]);
    },
    stop,
  };
}
