import "fake-indexeddb/auto";
import { DEPENDENCIES } from "@/app/dependencies";
import { setDependencies } from "@/base/dependencies/dependencies";
import { localVexaSettings } from "../../localnet/evm/vexaContracts";

// The app under test looks for its services where `localNetwork` of this folder starts them: at a port that no
// other test process on this machine uses. The next port is the outside world's.
process.env.EXPO_PUBLIC_LOCAL_NETWORK = `http://localhost:${10_000 + 2 * (process.pid % 11_000)}`;
Object.assign(process.env, localVexaSettings);
jest.mock("@/platform/appOrigin", () => ({ appOrigin: undefined }));

// As the app does it at its start. But an account has no other wallets than its test gives it.
setDependencies({ ...DEPENDENCIES, derivedWallets: async () => async () => undefined });
