import { webcrypto } from "node:crypto";
import { configure } from "@testing-library/react";

// As long as the machine is busy with the bundler and the browser, a screen may take a while.
configure({ asyncUtilTimeout: 10_000 });

// What jsdom lacks of a browser.
Object.defineProperty(globalThis.crypto, "subtle", { value: webcrypto.subtle });

window.matchMedia ??= (query: string) =>
  ({
    matches: false,
    media: query,
    onchange: null,
    addEventListener: () => undefined,
    removeEventListener: () => undefined,
    addListener: () => undefined,
    removeListener: () => undefined,
    dispatchEvent: () => false,
  }) as MediaQueryList;

globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
};

HTMLDialogElement.prototype.showModal ??= function (this: HTMLDialogElement) {
  this.open = true;
};
HTMLDialogElement.prototype.close ??= function (this: HTMLDialogElement) {
  this.open = false;
  this.dispatchEvent(new Event("close"));
};
