import { execFile } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { promisify } from "node:util";
import { startLocalNetwork } from "../../localnet/network";
import { createTestWallet } from "../../localnet/testWallet";

type Metadata = { fileMetadata: { android: { bundle: string } } };

/**
 * Creates a wallet in the phone's app, restarts the app, and pays with the wallet. Throws an error that says what went
 * wrong.
 */
export async function walkOnPhone(app: string): Promise<void> {
  const metadata = JSON.parse(readFileSync(path.join(app, "metadata.json"), "utf8")) as Metadata;
  const bundle = path.join(app, metadata.fileMetadata.android.bundle);
  const folder = mkdtempSync(path.join(tmpdir(), "phone-"));
  const network = await startLocalNetwork();
  try {
    // On these chains, a transfer is finished only once it's mined.
    for (const chain of [network.control.bitcoin, network.control.zcash]) {
      chain.change({ blockSeconds: 5 });
    }
    const { shortAddress: friend } = await createTestWallet(network);
    const walk = ["--import", "tsx", "e2e/phone/walk.ts", bundle, network.origin, friend];
    for (const start of ["first", "second"]) {
      await promisify(execFile)(process.execPath, [...walk, path.join(folder, "device")]).catch(
        ({ stdout, stderr }: { stdout: string; stderr: string }) => {
          throw new Error(`The Android app failed on its ${start} launch.\n${stdout}${stderr}`);
        },
      );
    }
  } finally {
    await network.close();
    rmSync(folder, { recursive: true });
  }
}
