import { base64ToBytes, bytesToBase64 } from "@/base/encoding/base64";
import { pbkdf2 } from "@/base/encoding/pbkdf2";
import type { CloudFolder } from "@/platform/icloudBackup/types";
import { setCloudFolder } from "@/settings/backup/cloudFolder";

async function request(path: string, options: RequestInit = {}): Promise<Record<string, unknown>> {
  const response = await fetch(`/net/cloud${path}`, options);
  if (!response.ok) throw new Error(`The sample folder responded with status ${response.status}`);
  return (await response.json()) as Record<string, unknown>;
}

const urlOf = (fileName: string) => `/file?name=${encodeURIComponent(fileName)}`;

async function read(fileName: string, timeout = 10_000): Promise<string | null> {
  const { text } = await request(urlOf(fileName), { signal: AbortSignal.timeout(timeout) });
  return typeof text === "string" ? text : null;
}

/** A folder on the local network that stands in for the one in iCloud. */
const sampleFolder: CloudFolder = {
  isCloudAvailable: async () => (await request("")).available === true,
  discoverBackup: async (fileName) => {
    const text = await read(fileName);
    return { exists: text !== null, createdAt: null };
  },
  readBackup: read,
  writeBackup: async (fileName, text) => {
    await request(urlOf(fileName), { method: "PUT", body: JSON.stringify({ text }) });
  },
  deleteBackup: async (fileName) => {
    await request(urlOf(fileName), { method: "DELETE" });
  },
  pbkdf2: async (password, salt, rounds) => {
    const terms = { hash: "SHA-256", rounds, length: 32 } as const;
    return bytesToBase64(await pbkdf2(password, base64ToBytes(salt), terms));
  },
};

/** Replaces the cloud folder until the page is reloaded. */
export const openSampleFolder = (): void =>
  setCloudFolder({
    folder: sampleFolder,
    notice: "This is a sample folder of the local network. Nothing is backed up.",
  });
