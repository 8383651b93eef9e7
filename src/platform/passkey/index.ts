import { requireOptionalNativeModule } from "expo";
import type { Passkey } from "./types";

// The native side of react-native-passkeys; its own entry fails to load where that is missing.
const client = requireOptionalNativeModule<Passkey>("ReactNativePasskeys");

export const passkey = {
  isSupported: () => client?.isSupported() ?? false,
  create: async (options) => (await client?.create(options)) ?? null,
  get: async (options) => (await client?.get(options)) ?? null,
} satisfies Passkey;
