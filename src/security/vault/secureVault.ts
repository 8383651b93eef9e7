// The device's vault is read and written only through these functions. Callers take turns, in the order of their calls,
// and each access to the device has a timeout. A write that timed out may still take effect later, but never after a
// later write or deletion of the same record.
import { createSerialQueue } from "@/base/async/serialQueue";
import { withTimeout } from "@/base/async/withTimeout";
import { messageOf } from "@/base/errors/messageOf";
import { secureVault as device } from "@/platform/secureVault";
import type { VaultStatus } from "@/platform/secureVault/types";

const TIMEOUT_MS = 10_000;

export class VaultError extends Error {
  override name = "VaultError";
  constructor(
    readonly code: "E_VAULT" | "E_VAULT_CORRUPT",
    message: string,
  ) {
    super(message);
  }
}

export type Vault = {
  put(id: string, record: unknown): Promise<void>;
  /** Returns null if there's no such record. */
  get(id: string): Promise<unknown>;
  delete(id: string): Promise<void>;
  list(prefix?: string): Promise<string[]>;
};

async function callDevice<T>(call: () => Promise<T>): Promise<T> {
  try {
    return await withTimeout(TIMEOUT_MS, call(), "The vault doesn't respond");
  } catch (error) {
    throw new VaultError("E_VAULT", messageOf(error));
  }
}

/** The last write or deletion of each record. One that timed out may still be running. */
const lastWrites = new Map<string, Promise<void>>();

const write = (id: string, call: () => Promise<void>): Promise<void> =>
  callDevice(() => {
    const previous = lastWrites.get(id) ?? Promise.resolve();
    const current = previous.then(call, call);
    lastWrites.set(id, current);
    return current;
  });

const directVault: Vault = {
  put: (id, record) => write(id, () => device.put(id, JSON.stringify(record))),
  get: async (id) => {
    const text = await callDevice(() => device.get(id));
    if (!text) return null;
    try {
      return JSON.parse(text) as unknown;
    } catch {
      throw new VaultError("E_VAULT_CORRUPT", "Vault record is not valid JSON");
    }
  },
  delete: (id) => write(id, () => device.delete(id)),
  list: (prefix = "") => callDevice(() => device.list(prefix)),
};

const inTurn = createSerialQueue();

/**
 * Runs several steps without other calls in between. The steps must use the vault passed to them, since waiting for a
 * call to `secureVault` would deadlock.
 */
export const withVault = <T>(steps: (vault: Vault) => Promise<T>): Promise<T> =>
  inTurn(() => steps(directVault));

export const secureVault: Vault & { status(): Promise<VaultStatus> } = {
  status: () => callDevice(() => device.status()),
  put: (id, record) => inTurn(() => directVault.put(id, record)),
  get: (id) => inTurn(() => directVault.get(id)),
  delete: (id) => inTurn(() => directVault.delete(id)),
  list: (prefix) => inTurn(() => directVault.list(prefix)),
};
