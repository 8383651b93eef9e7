// The one way to the device's vault. Every call ends, and calls run one after another in the order in which
// they were made: a deletion can't be overtaken by a write that began before it.
import { createSerialQueue } from "@/base/async/serialQueue";
import { withinTime } from "@/base/async/timeLimit";
import { messageOf } from "@/base/failures/messageOf";
import { secureVault as device } from "@/platform/secureVault";
import type { VaultStatus } from "@/platform/secureVault/types";

const TIME_LIMIT_MS = 10_000;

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
  /** Null when there is no such record. */
  get(id: string): Promise<unknown>;
  delete(id: string): Promise<void>;
  list(prefix?: string): Promise<string[]>;
};

async function ask<T>(call: () => Promise<T>): Promise<T> {
  try {
    return await withinTime(TIME_LIMIT_MS, call(), "The vault does not answer");
  } catch (error) {
    throw new VaultError("E_VAULT", messageOf(error));
  }
}

const now: Vault = {
  put: (id, record) => ask(() => device.put(id, JSON.stringify(record))),
  get: async (id) => {
    const text = await ask(() => device.get(id));
    if (!text) return null;
    try {
      return JSON.parse(text) as unknown;
    } catch {
      throw new VaultError("E_VAULT_CORRUPT", "Vault record is not valid JSON");
    }
  },
  delete: (id) => ask(() => device.delete(id)),
  list: (prefix = "") => ask(() => device.list(prefix)),
};

const inTurn = createSerialQueue();

/** Several steps that nothing may come between. Use the vault that is handed in: the other would wait for them. */
export const withVault = <T>(steps: (vault: Vault) => Promise<T>): Promise<T> =>
  inTurn(() => steps(now));

export const secureVault: Vault & { status(): Promise<VaultStatus> } = {
  status: () => ask(() => device.status()),
  put: (id, record) => inTurn(() => now.put(id, record)),
  get: (id) => inTurn(() => now.get(id)),
  delete: (id) => inTurn(() => now.delete(id)),
  list: (prefix) => inTurn(() => now.list(prefix)),
};
