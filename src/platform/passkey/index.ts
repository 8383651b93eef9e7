import { requireOptionalNativeModule } from "expo";
import type { Passkey } from "./types";

// The native module of react-native-passkeys. The package's own entry point fails to load if the module is missing.
const client = requireOptionalNativeModule<Passkey>("ReactNativePasskeys");

export const passkey = {
  isSupported: () => client?.isSupported() ?? false,
  create: async (options) => (await client?.create(options)) ?? null,
  get: async (options) => (await client?.get(options)) ?? null,
} satisfies Passkey;
