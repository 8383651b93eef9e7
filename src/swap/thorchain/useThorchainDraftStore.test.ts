import { storage } from "@/base/storage/storage";
import { thorchainDraftKey, useThorchainDraftStore } from "./useThorchainDraftStore";

const KEY = thorchainDraftKey("MAIN_NET", "kel1", "tovi_sell", "bitcoin");
const store = () => useThorchainDraftStore.getState();
const clientKey = (key = KEY) => store().ensureDraft(key, "tovi_sell", "bitcoin").clientKey;

test("a retried order keeps its client key, and the next order gets a new one", () => {
  const first = clientKey();
  expect(first).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  expect(clientKey()).toBe(first);
  expect(clientKey(thorchainDraftKey("MAIN_NET", "kel2", "tovi_sell", "bitcoin"))).not.toBe(first);

  store().rememberGasless(KEY, true);
  store().rememberOrder(KEY, "tho_1");
  expect(store().drafts[KEY]).toMatchObject({ orderId: "tho_1", useNvtGas: true });
  const second = clientKey();
  expect(second).not.toBe(first);
  expect(store().drafts[KEY]).not.toHaveProperty("useNvtGas");

  store().clearDraft(KEY);
  expect(clientKey()).not.toBe(second);
  store().rememberOrder("unknown", "tho_2");
  expect(store().drafts).not.toHaveProperty("unknown");
});

test("drafts are saved in the same format as in older versions", async () => {
  const key = clientKey();
  await useThorchainDraftStore.persist.whenLoaded();
  await useThorchainDraftStore.persist.flush();
  const saved: unknown = JSON.parse((await storage.getItem("thorchain-draft")) ?? "");
  expect(saved).toMatchObject({
    state: {
      drafts: {
        '["MAIN_NET","kel1","tovi_sell","bitcoin"]': {
          clientKey: key,
          kind: "tovi_sell",
          coinChain: "bitcoin",
        },
      },
    },
  });
});
