/*
 * Checks how the app starts under adverse conditions: a second window, fonts or code that don't
 * load, stopped services, foreign scripts and a version that's no longer supported. Conditions
 * that concern startup are set before the page is opened, through request routes, saved storage or
 * queued responses. Journeys that need a route in place first use pageWithStorage and navigate
 * themselves, while openWithStorage does both. Where something must not happen, the test waits a
 * fixed time and then looks.
 */
import { journey } from "./journey";
import { pageWithStorage, openWithStorage, savedAccount, userStorage } from "./savedState";
import { passSplash } from "./scene";

journey(
  "the app opens on its introduction, and in only one window at a time",
  async ({ load, screenshot }) => {
    const page = await load();
    await page.getByTestId("splash").waitFor();
    await page.clock.runFor(3000);
    await screenshot(page, "splash");
    await passSplash(page);
    await page.getByText("Quantum-Resistant Security & Privacy").waitFor();

    const second = await load();
    // While the first window is open, the second shows an alert in place of the splash.
    await second.getByRole("alert").waitFor();
    await screenshot(second, "second-window");

    // The second window takes over once the first one is closed.
    await page.close();
    await second.getByTestId("splash").waitFor();

    // Browsers keep a page that the user left, for "Back". Playwright's browser doesn't, so this only simulates it.
    const third = await load();
    await third.getByRole("alert").waitFor();
    // The second window stays open here. The event alone must make it give up its place to the
    // third.
    await second.evaluate(() => dispatchEvent(new Event("pagehide")));
    await third.getByTestId("splash").waitFor();
  },
);

journey("fonts that never load don't keep the app behind its splash", async ({ context }) => {
  // A handler that neither continues nor aborts leaves the request pending, which is harder on the
  // app than a failure it could react to.
  await context.route(/\.woff2/, () => undefined);
  const page = await context.newPage();
  // Safari's engine doesn't consider a page loaded until its fonts are.
  await page.goto("/", { waitUntil: "commit" });
  await passSplash(page);
  await page.getByText("Quantum-Resistant Security & Privacy").waitFor();
});

journey("an open page stays usable when every service stops", async ({ open, network }) => {
  const page = await open();
  await network.close();
  await page.getByRole("button", { name: "Continue" }).click();
  await page.getByText("Non-Custodial").waitFor();
});

journey(
  "background jobs whose code can't be loaded at startup still run when it becomes available",
  async (scene) => {
    const page = await pageWithStorage(scene, {
      "user-storage": userStorage([await savedAccount(scene, "Ada")]),
    });
    let isMissing = true;
    // The handler reads isMissing at each request, so changing the variable lets later attempts
    // through without a new route.
    await scene.context.route(/BackgroundJobs/, (route) =>
      isMissing ? route.abort() : route.continue(),
    );
    // Listens before navigating, since the failure can come while goto is still waiting. It's
    // awaited before isMissing changes, so that one attempt has certainly failed.
    const failedRequest = page.waitForEvent("requestfailed", (request) =>
      request.url().includes("BackgroundJobs"),
    );
    await page.goto("/");
    await failedRequest;
    isMissing = false;
    // One of the jobs creates the account's wallets on the other chains and reports them to a service.
    await page.clock.runFor(10_000);
    while (scene.network.control.calls({ path: "vexa-service" }).length === 0) {
      await page.waitForTimeout(200);
    }
  },
);

journey("a job whose code can't be loaded takes up no room on the screen", async (scene) => {
  const ada = await savedAccount(scene, "Ada");
  const paid = { txHash: "ab", amountSubUnit: "5", filledAmountSubUnit: "0" };
  const payments = { [`MAIN_NET:${ada.shortAddress}:7`]: { ...paid, recordedAt: Date.now() } };
  const page = await pageWithStorage(scene, {
    "user-storage": userStorage([ada]),
    "tovi-buy-payments": JSON.stringify({ state: { payments }, version: 1 }),
  });
  // Does nothing until the request arrives and the handler puts its own resolve here. The test
  // therefore waits for the request before calling it.
  let abortRequest = () => {};
  await scene.context.route(/InFlightBuys/, async (route) => {
    await new Promise<void>((resolve) => (abortRequest = resolve));
    await route.abort();
  });
  const expectWalletAtTop = async (when: string) => {
    const account = page.getByRole("button", { name: "Ada, Select Account" });
    // boundingBox gives null for a button that isn't visible, and y then becomes -1 and fails the
    // check. A y of 24 passes, and one of 72 fails because something above pushes the wallet down.
    const { y = -1 } = (await account.boundingBox()) ?? {};
    await scene.screenshot(page, when);
    if (y < 0 || y > 60)
      throw new Error(
        `With the job's code ${when}, the wallet starts at ${y} px instead of the top.`,
      );
  };
  const [request] = await Promise.all([page.waitForRequest(/InFlightBuys/), page.goto("/")]);
  await passSplash(page);
  await expectWalletAtTop("loading");
  abortRequest();
  // failure() stays null until the request has failed. The extra half second lets the app react
  // before the position is measured again.
  while (!request.failure()) await page.waitForTimeout(50);
  await page.waitForTimeout(500);
  await expectWalletAtTop("missing");
});

journey("only the app's own scripts run where the keys are", async ({ open }) => {
  const page = await open();
  // Tries the same script twice, directly in the wallet's document and through a frame. Inside the
  // frame, top is still the wallet's window, so either success would show in its window.name.
  await page.evaluate((text) => {
    document.body.append(Object.assign(document.createElement("script"), { text }));
    // Loads the page meant for foreign scripts, but without the sandbox that the app puts around it.
    const frame = document.createElement("iframe");
    frame.src = "/foreignPage.html";
    frame.onload = () => frame.contentWindow?.postMessage(`<script>${text}</script>`, "*");
    document.body.append(frame);
  }, "top.name = 'robbed'");
  await page.waitForTimeout(1000);
  if (await page.evaluate(() => window.name))
    throw new Error("A foreign script ran in the wallet's page.");
});

journey(
  "a version that's no longer supported shows an update notice that can't be dismissed",
  async (scene) => {
    const forced = { latest_version: "99.1", min_version: "99" };
    // Queued before the page opens, so that the app's first version check gets it. The minimum is
    // far above the app's version, which makes the update required.
    scene.network.control.next({ path: "/swap/app-version", body: forced });
    const ada = await savedAccount(scene, "Ada");
    const page = await openWithStorage(
      scene,
      { "user-storage": userStorage([ada]) },
      "/accountDetails",
    );
    await page.getByRole("dialog", { name: "Update Available" }).waitFor();
    await scene.screenshot(page, "forced");
    await page.keyboard.press("Escape");
    await page.waitForTimeout(500);
    if (!(await page.getByText("99.1").isVisible()))
      throw new Error("The required update can be dismissed.");
  },
);
