import type { SingleInstance } from "./types";

const NAME = "norvane-wallet";
let claimed: Promise<boolean> | undefined;

/** A lock lasts as long as the promise of its callback: this one ends with the page. */
const forever = () => new Promise<never>(() => {});

const locks = (): LockManager | undefined => globalThis.navigator?.locks;

function claim(): Promise<boolean> {
  const manager = locks();
  // A browser without locks (an old one, or a page without https) can't tell; the wallet must still open.
  if (!manager) return Promise.resolve(true);
  claimed ??= new Promise<boolean>((resolve, reject) => {
    manager
      .request(NAME, { ifAvailable: true }, (lock) => {
        resolve(lock !== null);
        if (lock) return forever();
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
    locks()
      ?.request(NAME, { signal: line.signal }, () => {
        claimed = Promise.resolve(true);
        listener();
        return forever();
      })
      // Leaving the line rejects the request; there is nothing else to do then.
      .catch(() => undefined);
    return () => line.abort();
  },
} satisfies SingleInstance;
