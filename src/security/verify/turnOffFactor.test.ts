import { readTotpSecret, saveTotpSecret } from "./totpSecret";
import { turnOffAuthenticator } from "./turnOffFactor";
import { useTwoFactorStore } from "./useTwoFactorStore";

test("the next start never asks for codes that can't be checked any more", async () => {
  await useTwoFactorStore.persist.whenLoaded();
  await saveTotpSecret("MFRGG");
  jest
    .spyOn(useTwoFactorStore.persist, "flush")
    .mockRejectedValueOnce(new Error("The disk is full"));
  await turnOffAuthenticator();
  expect(await readTotpSecret()).toBe("MFRGG");
  await turnOffAuthenticator();
  expect(await readTotpSecret()).toBeNull();
});
