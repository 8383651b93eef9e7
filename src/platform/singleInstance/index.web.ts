import type { SingleInstance } from "./types";

const NAME = "norvane-wallet";
let claimed: Promise<boolean> | undefined;

/**
 * Browsers keep a page that the user has left, including its locks, to show it again on "Back". So a page gives up its
 * lock when the user leaves it; otherwise, even the wallet's next page in the same tab couldn't run. If the old page is
 * shown again, it reloads, because it missed what was saved in the meantime.
 */
const leaving = new AbortController();
const left = new Promise<void>((resolve) => {
  leaving.signal.addEventListener("abort", () => resolve());
});
globalThis.addEventListener?.("pagehide", () => leaving.abort());
globalThis.addEventListener?.("pageshow", ({ persisted }) => {
  if (persisted) location.reload();
});

const locks = (): LockManager | undefined => globalThis.navigator?.locks;

function claim(): Promise<boolean> {
  const manager = locks();
  // Without locks (in an old browser, or without https), other windows can't be detected. The wallet must still open.
  if (!manager) return Promise.resolve(true);
  claimed ??= new Promise<boolean>((resolve, reject) => {
    manager
      .request(NAME, { ifAvailable: true }, (lock) => {
        resolve(lock !== null);
        // The lock is held until the returned promise resolves.
        if (lock) return left;
        claimed = undefined;
        return undefined;
      })
      .catch((error: unknown) => {
        claimed = undefined;
        reject(error);
      });
  });
  return claimed;
}

export const singleInstance = {
  claim,
  onReleased: (listener) => {
    const line = new AbortController();
    const leave = () => line.abort();
    leaving.signal.addEventListener("abort", leave);
    locks()
      ?.request(NAME, { signal: line.signal }, () => {
        claimed = Promise.resolve(true);
        listener();
        return left;
      })
      // Aborting the wait rejects the request, and there's nothing left to do.
      .catch(() => undefined);
    return leave;
  },
} satisfies SingleInstance;
