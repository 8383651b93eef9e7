import type { SingleInstance } from "./types";

const NAME = "norvane-wallet";
let claimed: Promise<boolean> | undefined;

/**
 * Browsers keep a page that was left, its locks included, to show it again on "Back". So it gives its place away when
 * it is left: also the page that another address in the same tab opens is a new one. Shown again it starts anew,
 * because it has missed what was saved since.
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
  // A browser without locks (an old one, or a page without https) can't tell; the wallet must still open.
  if (!manager) return Promise.resolve(true);
  claimed ??= new Promise<boolean>((resolve, reject) => {
    manager
      .request(NAME, { ifAvailable: true }, (lock) => {
        resolve(lock !== null);
        // A lock lasts as long as the promise of its callback.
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
      // Leaving the line rejects the request; there is nothing else to do then.
      .catch(() => undefined);
    return leave;
  },
} satisfies SingleInstance;
