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

test("clearing while the user is elsewhere is made up for when the page is used again, once", async () => {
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

test("a copy made by the press that ends the wait is kept; a copy that fails is told", async () => {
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
