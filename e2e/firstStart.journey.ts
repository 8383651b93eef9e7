import { journey } from "./journey";
import { openWith } from "./savedState";
import { passSplash } from "./scene";

journey("the introduction is walked through once", async ({ open, look }) => {
  const page = await open();
  await look(page, "1");
  await page.getByRole("button", { name: "Continue" }).click();
  await page.getByText("Non-Custodial").waitFor();
  await look(page, "2");
  await page.getByRole("button", { name: "Continue" }).click();
  await look(page, "3");
  await page.getByRole("button", { name: "Get started" }).click();
  await page.getByText("Welcome to").waitFor();
  await look(page, "4");

  await page.reload();
  await passSplash(page);
  await page.getByText("Welcome to").waitFor();
});

journey("whoever has an account sees no introduction", async (scene) => {
  const accounts = [{ name: "Ada", networkMode: "MAIN_NET" }];
  const saved = JSON.stringify({ state: { accounts }, version: 1 });
  const page = await openWith(scene, { "user-storage": saved });
  await page.getByText("Setup Norvane Wallet").waitFor();
});

journey("damaged accounts are not replaced without the user's word", async (scene) => {
  const page = await openWith(scene, { "user-storage": '{"state":{"acc' });
  await page.getByText("Your saved accounts are damaged").waitFor();
  await scene.look(page, "damaged");
  await page.getByRole("button", { name: "Try again" }).click();
  await page.getByRole("button", { name: "Start anew" }).click();
  await page.getByRole("button", { name: "Continue" }).waitFor();
});

journey(
  "a part of the app that can't be fetched offers to try again",
  async ({ context, open, look }) => {
    const part = /SetupAccount-.*\.js/;
    await context.route(part, (route) => route.abort());
    const page = await open();
    await page.getByText("Skip").click();
    await page.getByText("This part could not be loaded").waitFor();
    await look(page, "missing");
    await context.unroute(part);
    await page.getByRole("button", { name: "Try again" }).click();
    await page.getByText("Welcome to").waitFor();
  },
);
