import { webcrypto } from "node:crypto";
import { configure } from "@testing-library/react";

// While the machine is busy with the bundler and the browser, a screen can take a while to appear.
configure({ asyncUtilTimeout: 10_000 });

// Browser features that jsdom lacks.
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
