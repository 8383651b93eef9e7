import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { press, see } from "./user";

type Chain = "ethereum" | "bsc" | "bitcoin" | "solana" | "tron" | "zcash";
const NETWORKS: Record<Chain, string> = {
  ethereum: "ethereum",
  bsc: "bnb-smart-chain",
  bitcoin: "bitcoin",
  solana: "solana",
  tron: "tron",
  zcash: "zcash",
};
const CHAINS = Object.keys(NETWORKS) as Chain[];

type Wallets = Partial<Record<string, { address: string }>>;

/** As the app has saved it; nothing as long as it hasn't. */
const savedWallets = (page: Page): Promise<Wallets> =>
  page.evaluate(
    () =>
      new Promise((resolve) => {
        const opening = indexedDB.open("norvane-storage", 1);
        opening.onsuccess = () => {
          const records = opening.result.transaction("records").objectStore("records");
          const reading = records.get("other-assets-store");
          reading.onsuccess = () => {
            opening.result.close();
            const text = (reading.result as string | undefined) ?? "{}";
            const { state } = JSON.parse(text) as {
              state?: { accounts: Record<string, { networks: Wallets }> };
            };
            resolve(state?.accounts["Ada"]?.networks ?? {});
          };
        };
      }),
  );

/** A user with test coins on all chains, at home, and the way to orders that no form makes. */
async function atHome(scene: Scene) {
  const { thorchain } = scene.network.control;
  thorchain.change({ pause: 300 });
  const ada = await savedAccount(scene, "Ada");
  const page = await openWith(scene, { "user-storage": userStorage([ada]) });
  let wallets: Wallets = {};
  while (!wallets["zcash"]) {
    await page.waitForTimeout(300);
    wallets = await savedWallets(page);
  }
  const addressOn = (chain: Chain) => wallets[NETWORKS[chain]]!.address;
  // Whoever asks for his balances has test coins from then on.
  await page.getByRole("tab", { name: "Other Assets" }).click();
  await see(page, /≈ \$[1-9]/);
  await page.getByRole("tab", { name: "Norvane" }).click();

  const make = async (chain: Chain, kind: "tovi_buy" | "tovi_sell" = "tovi_buy") => {
    const made = await thorchain.create({
      kind,
      chain,
      owner: addressOn("ethereum"),
      wallet: addressOn(chain),
      account: ada.shortAddress,
    });
    return (made as { id: string }).id;
  };
  const open = () =>
    page
      .getByRole("button", { name: /^View Details.*In Progress/ })
      .first()
      .click();
  return { page, make, open };
}

async function demandPayments({ network }: Scene, id: string, count = 1) {
  const payments = await network.control.thorchain.payments({ id });
  if (payments.length !== count) throw new Error(`${payments.length} payments reached the order.`);
}

for (const kind of ["tovi_buy", "tovi_sell"] as const) {
  journey(`Thorchain: from the banner to the end with six coins, ${kind}`, async (scene) => {
    const { page, make, open } = await atHome(scene);
    for (const chain of CHAINS) {
      const id = await make(chain, kind);
      await open();
      if (chain === "bitcoin") await scene.look(page, "1-summary");
      await press(page, "Continue");
      if (chain === "bitcoin") await scene.look(page, "2-last-word");
      await press(page, "Confirm");
      await page.getByRole("button", { name: "Done" }).waitFor();
      if (chain === "bitcoin") await scene.look(page, "3-done");
      await press(page, "Done");
      await demandPayments(scene, id);
    }
    await scene.look(page, "4-home");
  });
}
