// Runs the whole wallet on one machine: the app and every service it uses, at one address. With --dev, the app comes
// from Metro, which updates the open page after each saved change. With --weather and a number, the services behave
// like real ones: slow, with lost responses, and with changing fees and prices.
import { spawn } from "node:child_process";
import { createServer, type AddressInfo } from "node:net";
import { createInterface } from "node:readline";
import { setTimeout as wait } from "node:timers/promises";
import { parseArgs } from "node:util";
import { type AppServer, builtApp, devServerApp } from "../localnet/app";
import { startLocalNetwork } from "../localnet/network";
import { buildWebIfChanged, expoCli, expoSettings, developmentSettings, WEB_APP } from "./appBuild";

const { values } = parseArgs({
  options: {
    port: { type: "string", default: "8100" },
    state: { type: "string", default: ".localnet" },
    fresh: { type: "boolean", default: false },
    dev: { type: "boolean", default: false },
    weather: { type: "string" },
  },
});

const freePort = () =>
  new Promise<number>((resolve, reject) => {
    const server = createServer().once("error", reject);
    server.listen(0, () => {
      const { port } = server.address() as AddressInfo;
      server.close(() => resolve(port));
    });
  });

async function startMetro(): Promise<AppServer> {
  const port = await freePort();
  const metro = spawn(process.execPath, [expoCli, "start", "--localhost", "--port", String(port)], {
    stdio: ["ignore", "pipe", "inherit"],
    env: { ...process.env, ...expoSettings, ...developmentSettings() },
  });
  // Hides Metro's own address, since the services aren't available there.
  createInterface(metro.stdout).on("line", (line) => {
    if (!line.startsWith("Waiting on")) console.log(line);
  });
  metro.on("exit", (code) => process.exit(code ?? 1));
  process.on("exit", () => metro.kill());
  const isReady = () =>
    fetch(`http://localhost:${port}/status`).then(
      ({ ok }) => ok,
      () => false,
    );
  while (!(await isReady())) await wait(200);
  return devServerApp(port);
}

async function buildAndServe(): Promise<AppServer> {
  console.log(
    "Building the app if its source has changed. The first build takes a minute or two ...",
  );
  await buildWebIfChanged();
  return builtApp(WEB_APP);
}

async function start() {
  const app = values.dev ? await startMetro() : await buildAndServe();
  const network = await startLocalNetwork({ port: Number(values.port), state: values.state, app });
  if (values.fresh) network.control.reset();
  if (values.weather !== undefined) network.control.weather.begin({ seed: Number(values.weather) });
  console.log(`
The wallet is running at ${network.origin}
Shops, mailboxes, and everything else outside the wallet: ${network.origin}/net/
Press Ctrl+C to stop. Your accounts and coins are kept.`);
}

for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => process.exit());

start().catch((error: NodeJS.ErrnoException & { port?: number }) => {
  const portInUse = `Port ${error.port} is in use. Is the wallet already running? To use another port: npm start -- --port 8200`;
  console.error(error.code === "EADDRINUSE" ? portInUse : error.message);
  process.exit(1);
});
