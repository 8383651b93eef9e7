import "fake-indexeddb/auto";
import { DEPENDENCIES } from "@/app/dependencies";
import { setDependencies } from "@/base/dependencies/dependencies";
import { localVexaSettings } from "../../localnet/evm/vexaContracts";

// The app under test expects its services where `localNetwork` in this folder starts them. The port depends on the
// process, so that tests can run in parallel. The port after it is for websites outside the wallet.
process.env.EXPO_PUBLIC_LOCAL_NETWORK = `http://localhost:${10_000 + 2 * (process.pid % 11_000)}`;
Object.assign(process.env, localVexaSettings);
jest.mock("@/platform/appOrigin", () => ({ appOrigin: undefined }));

// As at the app's startup, except that no wallets on other chains are derived. Tests add the ones they need.
setDependencies({ ...DEPENDENCIES, derivedWallets: async () => async () => undefined });
