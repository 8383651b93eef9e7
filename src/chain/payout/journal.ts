// Saves a signed logon before it's sent. If sending is interrupted, the same bytes are sent again, so the service sees
// one logon, not two.
import { sha256Hex } from "@/base/encoding/sha256Hex";
import { secureStore } from "@/platform/secureStore";

/** The secure storage of some phones can't hold long values. */
const CHUNK_SIZE = 1800;
const MAX_CHUNKS = 40;

type Manifest = { generation: string; chunks: number };

const manifestKey = (storageId: string) => `pavro.p.${storageId}`;
const pendingHashKey = (storageId: string) => `pavro.b.${storageId}`;
const acceptedHashKey = (storageId: string) => `pavro.s.${storageId}`;

const chunkKeys = (storageId: string, { generation, chunks }: Manifest): string[] =>
  Array.from({ length: chunks }, (_, index) => `${manifestKey(storageId)}.${generation}.${index}`);

const read = (key: string): Promise<string | null> => secureStore.getItem(key).catch(() => null);
const remove = (key: string): Promise<void> => secureStore.removeItem(key).catch(() => undefined);

async function readManifest(storageId: string): Promise<Manifest | undefined> {
  try {
    const { generation, chunks } = JSON.parse(
      (await read(manifestKey(storageId))) ?? "{}",
    ) as Manifest;
    const isValid =
      /^[0-9a-f]{16}$/.test(generation) &&
      Number.isInteger(chunks) &&
      chunks >= 1 &&
      chunks <= MAX_CHUNKS;
    return isValid ? { generation, chunks } : undefined;
  } catch {
    return undefined;
  }
}

export async function readPendingLogon(storageId: string): Promise<string | undefined> {
  const manifest = await readManifest(storageId);
  if (!manifest) return undefined;
  const chunks = await Promise.all(chunkKeys(storageId, manifest).map(read));
  return chunks.includes(null) ? undefined : chunks.join("");
}

/** The manifest is written after the chunks, so if there is one, its chunks exist. */
export async function savePendingLogon(
  storageId: string,
  body: string,
  bindingHash: string,
): Promise<void> {
  const chunks = Array.from({ length: Math.ceil(body.length / CHUNK_SIZE) }, (_, index) =>
    body.slice(index * CHUNK_SIZE, (index + 1) * CHUNK_SIZE),
  );
  if (chunks.length === 0 || chunks.length > MAX_CHUNKS) {
    throw new Error("PAVRO_PENDING_UNAVAILABLE");
  }
  const previous = await readManifest(storageId);
  const manifest = { generation: sha256Hex(body).slice(0, 16), chunks: chunks.length };
  for (const [index, key] of chunkKeys(storageId, manifest).entries()) {
    await secureStore.setItem(key, chunks[index] ?? "");
  }
  await secureStore.setItem(manifestKey(storageId), JSON.stringify(manifest));
  await secureStore.setItem(pendingHashKey(storageId), bindingHash);
  if (previous && previous.generation !== manifest.generation) {
    await Promise.all(chunkKeys(storageId, previous).map(remove));
  }
}

export async function removePendingLogon(storageId: string): Promise<void> {
  const manifest = await readManifest(storageId);
  await secureStore.removeItem(manifestKey(storageId));
  await remove(pendingHashKey(storageId));
  if (manifest) await Promise.all(chunkKeys(storageId, manifest).map(remove));
}

/** The hash of the binding that the saved logon was signed for. */
export const readPendingHash = (storageId: string) => read(pendingHashKey(storageId));

/** The hash of the last binding that the service accepted. */
export const readBindingHash = (storageId: string) => read(acceptedHashKey(storageId));

export const saveBindingHash = (storageId: string, bindingHash: string): Promise<void> =>
  secureStore.setItem(acceptedHashKey(storageId), bindingHash);
