// Runs all checks, in parallel where that saves time, and ends with a line that sums them up. With --android, it also
// builds the Android bundle and walks through it.
import { spawn } from "node:child_process";
import { mkdirSync, readFileSync, rmSync } from "node:fs";
import { stripVTControlCharacters } from "node:util";
import { walkOnPhone } from "../e2e/phone/walkOnPhone";
import { runJourneys } from "../e2e/runJourneys";
import { builtApp } from "../localnet/app";
import { buildApp, buildRelease, buildWebIfChanged, WEB_APP } from "./appBuild";
import { openChromium } from "./chromium";
import { MAX_START_KILOBYTES, startSize } from "./startSize";

type Count = { passed: number; failed: number };

const total: Count = { passed: 0, failed: 0 };

const webApp = buildWebIfChanged();
// Ignored here, since the checks that await the build report its failure.
webApp.catch(() => undefined);

/** Prints a check's output only if it failed, and all at once, so that it doesn't mix with that of other checks. */
async function check(name: string, run: () => Promise<Count & { output?: string }>) {
  const started = performance.now();
  const { passed, failed, output } = await run().catch((error: Error) => ({
    passed: 0,
    failed: 1,
    output: error.message,
  }));
  total.passed += passed;
  total.failed += failed;
  const seconds = ((performance.now() - started) / 1000).toFixed(1);
  console.log(`${failed > 0 ? "FAILED" : "ok"}  ${name} (${seconds} s)`);
  if (failed > 0 && output) console.log(stripVTControlCharacters(output.trim()));
}

function run(bin: string, ...args: string[]): Promise<{ code: number | null; output: string }> {
  const child = spawn(process.execPath, [`node_modules/${bin}`, ...args]);
  let output = "";
  child.stdout.on("data", (text) => (output += text));
  child.stderr.on("data", (text) => (output += text));
  return new Promise((resolve) => child.on("close", (code) => resolve({ code, output })));
}

const toolRunner =
  (...command: Parameters<typeof run>) =>
  async () => {
    const { code, output } = await run(...command);
    return { passed: code === 0 ? 1 : 0, failed: code === 0 ? 0 : 1, output };
  };

type TestFile = {
  name: string;
  status: string;
  message: string;
  assertionResults: { status: string; duration: number | null }[];
};

async function runTests(...options: string[]): Promise<TestFile[]> {
  mkdirSync(".cache", { recursive: true });
  const report = `.cache/jest-${process.pid}.json`;
  const { output } = await run("jest/bin/jest.js", "--json", `--outputFile=${report}`, ...options);
  try {
    return JSON.parse(readFileSync(report, "utf8")).testResults;
  } catch {
    throw new Error(output);
  } finally {
    rmSync(report, { force: true });
  }
}

/**
 * How long tests wait for a screen (`jsdomSetup.ts`). A test that failed sooner didn't fail because the machine was busy,
 * unless another one in its file did: that one keeps running, and disturbs those after it.
 */
const SCREEN_TIMEOUT_MS = 10_000;
const hasTimedOut = ({ assertionResults }: TestFile) =>
  assertionResults.some(
    ({ status, duration }) => status === "failed" && (duration ?? 0) >= SCREEN_TIMEOUT_MS,
  );

async function runUnitTests() {
  let files = await runTests();
  const late = files.filter(hasTimedOut).map(({ name }) => name);
  if (late.length > 0) {
    console.log(`  Retrying tests that timed out: ${late.join(", ")}`);
    const retried = await runTests("--runInBand", "--runTestsByPath", ...late);
    files = [...files.filter(({ name }) => !late.includes(name)), ...retried];
  }
  const passed = files
    .flatMap((file) => file.assertionResults)
    .filter((one) => one.status === "passed");
  const failures = files.filter(({ status }) => status === "failed");
  // Only the failures, since long logs are often shown with their middle cut out.
  const output = failures.map(({ name, message }) => `${name}\n${message}`).join("\n");
  return { passed: passed.length, failed: failures.length, output };
}

/** Only the size is checked here, since it's the same on every machine. The benchmarks measure times. */
async function checkStartSize() {
  await webApp;
  const size = startSize();
  const output = `${size.toFixed(0)} KB, but at most ${MAX_START_KILOBYTES} KB are allowed.`;
  const hasPassed = size <= MAX_START_KILOBYTES;
  return { passed: hasPassed ? 1 : 0, failed: hasPassed ? 0 : 1, output };
}

async function journeys(unitTests: Promise<void>) {
  // The journeys start after the unit tests, since both keep the whole machine busy and wait for screens.
  const [browser] = await Promise.all([openChromium(), webApp, unitTests]);
  try {
    return await runJourneys({ browser, app: builtApp(WEB_APP) });
  } finally {
    await browser.close();
  }
}

async function android() {
  await buildRelease("android");
  await buildApp("android-text");
  await walkOnPhone("dist/android-text");
  return { passed: 2, failed: 0 };
}

async function main() {
  const unitTests = check("unit and screen tests", runUnitTests);
  const checks = [
    unitTests,
    check("format", toolRunner("oxfmt/bin/oxfmt", "--check", ".")),
    check("lint", toolRunner("oxlint/bin/oxlint", "--type-aware", ".")),
    check("type check for browsers", toolRunner("typescript/bin/tsc", "-p", "tsconfig.json")),
    check("type check for phones", toolRunner("typescript/bin/tsc", "-p", "tsconfig.phone.json")),
    check("size of the JavaScript before the first screen", checkStartSize),
    check("journeys", () => journeys(unitTests)),
  ];
  if (process.argv.includes("--android"))
    checks.push(check("Android bundle and walkthrough", android));
  await Promise.all(checks);
  console.log(`${total.passed} passed, ${total.failed} failed`);
  // Exit even if a failed check left something open.
  process.exit(total.failed > 0 ? 1 : 0);
}

void main();
