// Where a journey takes place: a phone-sized browser with no saved data, and a local network of its own.
import { mkdirSync } from "node:fs";
import type { Browser, BrowserContext, Page } from "playwright-core";
import type { AppServer } from "../localnet/app";
import { startLocalNetwork } from "../localnet/network";

export const PHONE = { width: 390, height: 844 };
/** The browser shares the machine with all other checks, so a slow minute isn't a failure. */
const TIMEOUT_MS = 60_000;

export type Scene = Awaited<ReturnType<typeof openScene>>;

export type View = {
  size?: { width: number; height: number };
  /** The phone's text size, as a multiple of the default. */
  textScale?: number;
  /** A phone without a mouse. */
  hasTouch?: boolean;
  /** How far the device's clock is ahead of the network's, in ms. */
  clockAhead?: number;
  /** Finds problems on a page, one per line. `screenshot` prints them. */
  inspect?: (page: Page) => Promise<string[]>;
};

/** Browser contexts without a mouse. */
const touchscreens = new WeakSet<BrowserContext>();
export const isTouchscreen = (page: Page) => touchscreens.has(page.context());

type Options = View & {
  browser: Browser;
  app: AppServer;
  /** Where `screenshot` saves its images. Without it, none are taken. */
  screenshotFolder?: string;
};

export async function openScene({
  browser,
  app,
  screenshotFolder,
  size = PHONE,
  textScale = 1,
  hasTouch = false,
  clockAhead = 0,
  inspect,
}: Options) {
  const network = await startLocalNetwork({ app });
  const errors: Error[] = [];
  const consoleLines: string[] = [];
  const checkUrl = (url: string) => {
    const { protocol, hostname } = new URL(url);
    if (!/^(http|ws)s?:$/.test(protocol) || hostname === "localhost") return;
    errors.push(new Error(`The page sent a request to another machine: ${url}`));
  };

  /** A browser with no saved data. */
  const openDevice = async () => {
    const context = await browser.newContext({
      baseURL: network.origin,
      viewport: size,
      // Only mobile browsers can scale text separately from the page.
      isMobile: hasTouch || textScale !== 1,
      hasTouch,
      colorScheme: "dark",
      permissions: ["clipboard-read", "clipboard-write"],
    });
    context.setDefaultTimeout(TIMEOUT_MS);
    if (hasTouch) touchscreens.add(context);
    if (textScale !== 1) {
      await context.addInitScript(
        (percent) => {
          document.addEventListener("DOMContentLoaded", () => {
            document.documentElement.style.setProperty("text-size-adjust", percent);
          });
        },
        `${100 * textScale}%`,
      );
    }
    // The pages' clock runs normally, but `page.clock` can move it ahead, so journeys needn't sit through long waits.
    await context.clock.install({ time: Date.now() + clockAhead });
    context.on("weberror", (error) => errors.push(error.error()));
    context.on("request", (request) => checkUrl(request.url()));
    context.on("page", (page) => page.on("websocket", (socket) => checkUrl(socket.url())));
    context.on("console", (line) => consoleLines.push(`${line.type()}: ${line.text()}`));

    /** A page right after loading, with its splash. */
    const load = async (path = "/"): Promise<Page> => {
      const page = await context.newPage();
      await page.goto(path);
      return page;
    };
    return {
      context,
      load,
      /** The app, past its splash. */
      open: async (path = "/"): Promise<Page> => {
        const page = await load(path);
        await passSplash(page);
        return page;
      },
    };
  };

  const device = await openDevice();
  const others: BrowserContext[] = [];
  return {
    ...device,
    network,
    errors,
    consoleLines,
    /** Another device of the same user, on the same network. */
    otherDevice: async () => {
      const other = await openDevice();
      others.push(other.context);
      return other;
    },
    /** Takes screenshots of the page in light and dark mode, if requested (`npm run look`). */
    screenshot: async (page: Page, name: string) => {
      if (screenshotFolder === undefined) return;
      mkdirSync(screenshotFolder, { recursive: true });
      for (const colorScheme of ["light", "dark"] as const) {
        await page.emulateMedia({ colorScheme });
        // The page needs a moment to notice the change and render again.
        await page.waitForTimeout(250);
        const file = `${screenshotFolder}/${name}-${colorScheme}.png`;
        await page.screenshot({ path: file });
        console.log(file);
        for (const line of (await inspect?.(page)) ?? []) console.log(line);
      }
    },
    close: async () => {
      await Promise.all([device.context, ...others].map((context) => context.close()));
      await network.close();
    },
  };
}

/** Waits until the splash screen is gone. Call this after loading or reloading the app. */
export async function passSplash(page: Page) {
  const splash = page.getByTestId("splash");
  // The app is still empty when the page has loaded. On a slow machine, the splash can be gone before the next check.
  await page.waitForFunction(() => document.getElementById("root")?.innerText.trim());
  const deadline = Date.now() + TIMEOUT_MS;
  while (await splash.isVisible()) {
    if (Date.now() > deadline) throw new Error("The splash screen never disappeared.");
    await page.clock.fastForward(5000);
    // Two jumps in a row would look to the app like a service that hasn't responded for ten seconds.
    await splash.waitFor({ state: "hidden", timeout: 2000 }).catch(() => undefined);
  }
}

/** Jumps ahead by this many ms and stops the page's clock there, so that a busy machine doesn't change what happens. */
export async function pauseClock(page: Page, ahead = 1000) {
  const pause = async () => page.clock.pauseAt((await page.evaluate(() => Date.now())) + ahead);
  // On a busy machine, the clock can pass that time before it's told to stop. It then stops anyway, but with an error.
  await pause().catch(pause);
}
