import { clipboard } from "./";

let content = "";
let focused = true;

beforeEach(() => {
  Object.defineProperty(navigator, "clipboard", {
    configurable: true,
    value: {
      writeText: async (text: string) => {
        if (!focused) throw new DOMException("Document is not focused.", "NotAllowedError");
        content = text;
      },
    },
  });
});

const settle = () => new Promise((resolve) => setTimeout(resolve));

test("if the clipboard can't be cleared because the page has no focus, it's cleared when the focus returns, but only once", async () => {
  await clipboard.write("secret phrase");
  focused = false;
  await clipboard.write("");
  window.dispatchEvent(new Event("focus"));
  await settle();
  expect(content).toBe("secret phrase");

  focused = true;
  window.dispatchEvent(new Event("focus"));
  await settle();
  expect(content).toBe("");
  await clipboard.write("address");
  window.dispatchEvent(new Event("focus"));
  await settle();
  expect(content).toBe("address");
});

test("after a failed clearing, text copied by the next click is kept; a failed copy rejects", async () => {
  focused = false;
  await clipboard.write("");
  await expect(clipboard.write("address")).rejects.toThrow("not focused");
  focused = true;
  const button = document.body.appendChild(document.createElement("button"));
  button.onclick = () => void clipboard.write("address");
  button.click();
  await settle();
  expect(content).toBe("address");
});
