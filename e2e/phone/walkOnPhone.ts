import { execFile } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { promisify } from "node:util";
import { startLocalNetwork } from "../../localnet/network";
import { createTestWallet } from "../../localnet/testWallet";

type Metadata = { fileMetadata: { android: { bundle: string } } };

/** Makes a wallet in the phone's app, ends it, opens the wallet again, and pays with it. Fails with what went wrong. */
export async function walkOnPhone(app: string): Promise<void> {
  const metadata = JSON.parse(readFileSync(path.join(app, "metadata.json"), "utf8")) as Metadata;
  const bundle = path.join(app, metadata.fileMetadata.android.bundle);
  const folder = mkdtempSync(path.join(tmpdir(), "phone-"));
  const network = await startLocalNetwork();
  try {
    // A transfer there is done with its first block.
    for (const chain of [network.control.bitcoin, network.control.zcash]) {
      chain.change({ blockSeconds: 5 });
    }
    const { shortAddress: friend } = await createTestWallet(network);
    const walk = ["--import", "tsx", "e2e/phone/walk.ts", bundle, network.origin, friend];
    for (const start of ["first", "second"]) {
      await promisify(execFile)(process.execPath, [...walk, path.join(folder, "device")]).catch(
        ({ stdout, stderr }: { stdout: string; stderr: string }) => {
          throw new Error(`The phone's app failed at its ${start} start.\n${stdout}${stderr}`);
        },
      );
    }
  } finally {
    await network.close();
    rmSync(folder, { recursive: true });
  }
}
