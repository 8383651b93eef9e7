import { setImmediate } from "node:timers/promises";
import { format } from "date-fns/format";
import { getConfiguration } from "@/base/config/serverConfigClient";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { handleLog } from "@/base/log/handleLog";
import { type LocalNetwork, startLocalNetwork } from "../../localnet/network";

/**
 * The services that the app under test speaks to, as in a new network for each test. Call it once, at the top
 * of the file. Blocks come only when a test asks for them.
 */
export function localNetwork(): LocalNetwork["control"] {
  let network: LocalNetwork | undefined;
  beforeAll(async () => {
    const { port } = new URL(process.env.EXPO_PUBLIC_LOCAL_NETWORK ?? "");
    network = await startLocalNetwork({ port: Number(port) });
  });
  beforeEach(() => {
    network?.control.reset();
    for (const name of ["main", "test", "third"] as const) {
      network?.control.mainChain.change({ network: name, blockSeconds: 86_400 });
    }
  });
  afterAll(async () => {
    await network?.close();
    // Until `fetch` has seen its connections end, it would use them for the next file's network at the same port.
    await setImmediate();
    // The app writes its log behind its requests; with lines left to write the process would not end.
    await handleLog.info(format(new Date(), "dd-MM-yyyy"), {});
  });
  return new Proxy({} as LocalNetwork["control"], {
    get: (_, name) => Reflect.get(network!.control, name) as unknown,
  });
}

/** Gives the app the remote configuration of the main net, which names the services of the other chains. */
export async function loadMainNetConfig(): Promise<void> {
  const document = await getConfiguration({ networkMode: "MAIN_NET", usePreviewData: false });
  useServerConfigStore.getState().setServerConfig(document);
}
