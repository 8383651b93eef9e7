import type { DeepLinks } from "./types";

function startAt(address: string): DeepLinks {
  history.replaceState(null, "", address);
  let page: { deepLinks: DeepLinks } | undefined;
  jest.isolateModules(() => (page = require("./")));
  return page!.deepLinks;
}

const SEND = "norvane://send?to=1&memo=a+b%20c#x";
const PAIR = "norvane://wc?uri=wc:7f6e@2?relay-protocol=irn&symKey=01";

test.each([
  [
    "encoded and next to other parameters",
    `/?link=${encodeURIComponent(SEND)}&a=1#top`,
    SEND,
    "/?a=1#top",
  ],
  ["encoded by a form", `/?a=1&${new URLSearchParams({ link: SEND })}`, SEND, "/?a=1"],
  ["not encoded", `/?link=${PAIR}`, PAIR, "/"],
  ["not a wallet link", "/?link=javascript:alert(1)", undefined, "/"],
  ["badly encoded", "/?link=%E0%A4%A", undefined, "/"],
])(
  "the launch link is removed from the address, and every call returns the same result, if the link is %s",
  async (_, address, link, left) => {
    const links = startAt(address);
    expect(await links.launchLink()).toBe(link);
    expect(await links.launchLink()).toBe(link);
    expect(location.href.replace(location.origin, "").replace(/[?#]$/, "")).toBe(left);
  },
);

test("while the app is open, it receives links from the URL's hash, even repeated ones, and from messages of its own origin", async () => {
  const links = startAt("/");
  const heard: [string[], string[]] = [[], []];
  const stop = links.onLink((link) => heard[0].push(link));
  links.onLink((link) => heard[1].push(link));
  for (let time = 0; time < 2; time++) {
    location.hash = `link=${encodeURIComponent(SEND)}`;
    await new Promise((resolve) => window.addEventListener("hashchange", resolve, { once: true }));
  }
  stop();
  const message = (origin: string, data: unknown) =>
    window.dispatchEvent(new MessageEvent("message", { origin, data }));
  message("https://elsewhere.example", PAIR);
  message(location.origin, { link: PAIR });
  message(location.origin, PAIR);
  expect(heard).toEqual([
    [SEND, SEND],
    [SEND, SEND, PAIR],
  ]);
});
