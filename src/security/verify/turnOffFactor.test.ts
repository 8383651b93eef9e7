import { readTotpSecret, saveTotpSecret } from "./totpSecret";
import { turnOffAuthenticator } from "./turnOffFactor";
import { useTwoFactorStore } from "./useTwoFactorStore";

test("the authenticator's secret is deleted only after the device has saved that the authenticator is off", async () => {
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
