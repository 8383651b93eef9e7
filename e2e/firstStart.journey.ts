import type { Route } from "playwright-core";
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import { passSplash } from "./scene";

journey("the introduction is shown only once", async ({ open, screenshot }) => {
  const page = await open();
  await screenshot(page, "1");
  await page.getByRole("button", { name: "Continue" }).click();
  await page.getByText("Non-Custodial").waitFor();
  await screenshot(page, "2");
  await page.getByRole("button", { name: "Continue" }).click();
  await screenshot(page, "3");
  await page.getByRole("button", { name: "Get started" }).click();
  await page.getByText("Welcome to").waitFor();
  await screenshot(page, "4");

  await page.reload();
  await passSplash(page);
  await page.getByText("Welcome to").waitFor();
});

journey(
  "an account from the oldest version can be used immediately, without an introduction",
  async (scene) => {
    const account = await savedAccount(scene, "Ada", { networkMode: undefined });
    const page = await openWithStorage(scene, { "user-storage": userStorage([account]) });
    await page.getByText("KELV / Tovi Wallet").waitFor();
  },
);

journey("damaged accounts aren't replaced without asking the user", async (scene) => {
  const page = await openWithStorage(scene, { "user-storage": '{"state":{"acc' });
  await page.getByText("Your saved accounts are damaged").waitFor();
  await scene.screenshot(page, "damaged");
  await page.getByRole("button", { name: "Try again" }).click();
  await page.getByRole("button", { name: "Start over" }).click();
  await page.getByRole("button", { name: "Continue" }).waitFor();
});

journey("a damaged second factor isn't turned off without asking the user", async (scene) => {
  const page = await openWithStorage(scene, {
    "user-storage": userStorage([await savedAccount(scene, "Ada")]),
    "two-factor-storage": '{"state":[],"version":0}',
  });
  await page.getByText("Your two-factor settings are damaged").waitFor();
  await scene.screenshot(page, "damaged");
  await page.getByRole("button", { name: "Start over" }).click();
  await page.getByText("KELV / Tovi Wallet").waitFor();
});

journey(
  "if a part of the app can't be loaded, the user can try again",
  async ({ context, open, screenshot }) => {
    const chunkUrl = /SetupAccount-.*\.js/;
    // The app may also prefetch this file at any time, so one of these handlers must always be in place.
    let handleRoute = (route: Route) => route.abort();
    await context.route(chunkUrl, (route) => handleRoute(route));
    const page = await open();
    await page.getByText("Skip").click();
    await page.getByText("This part of the app could not be loaded").waitFor();
    await screenshot(page, "missing");

    // Like the sign-in page of a Wi-Fi network: a successful response, but not the file.
    handleRoute = (route) => route.fulfill({ contentType: "text/html", body: "" });
    const tryAgain = page.getByRole("button", { name: "Try again" });
    // The same build is still being served, so the page must not reload: that would lose what was typed elsewhere.
    const checked = Promise.all([page.waitForResponse(/anew=/), page.waitForResponse(page.url())]);
    await page.evaluate(() => document.body.classList.add("first"));
    await tryAgain.click();
    await checked;
    await tryAgain.waitFor();
    handleRoute = (route) => route.continue();
    await tryAgain.click();
    await page.getByText("Welcome to").waitFor();
    await page.locator("body.first").waitFor();
  },
);

journey("a page whose build is no longer served reloads with the new one", async (scene) => {
  let isReplaced = true;
  await scene.context.route(/SetupAccount-.*\.js/, (route) =>
    isReplaced ? route.fulfill({ status: 404 }) : route.continue(),
  );
  const page = await scene.open();
  await page.getByText("Skip").click();
  await page.getByText("This part of the app could not be loaded").waitFor();
  await page.route(page.url(), (route) => {
    isReplaced = route.request().resourceType() !== "document";
    if (!isReplaced) return route.continue();
    return route.fulfill({ body: '<script src="/_expo/static/js/web/index-0a1b.js"></script>' });
  });
  const reloaded = page.waitForEvent("load");
  await page.getByRole("button", { name: "Try again" }).click();
  await reloaded;
  await passSplash(page);
  await page.getByText("Welcome to").waitFor();
});

journey(
  "a part of the app doesn't open until all its files have loaded",
  async ({ context, open }) => {
    let releaseChunks = () => {};
    const released = new Promise<void>((resolve) => (releaseChunks = resolve));
    await context.route(/\/(__common|shared\d+)-.*\.js/, async (route) => {
      await released;
      await route.continue();
    });
    const chunkResponse = context.waitForEvent("response", (one) =>
      one.url().includes("SetupAccount-"),
    );
    const page = await open();
    await chunkResponse;
    await page.getByText("Skip").click();
    await page.getByRole("progressbar").waitFor();
    releaseChunks();
    await page.getByText("Welcome to").waitFor();
  },
);
