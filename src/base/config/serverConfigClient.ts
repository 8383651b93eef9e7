/*
 * Downloads the configuration file of a context and validates it, so a caller gets either a parsed
 * object or a rejected promise.
 */
import { dynamicHttpClient } from "../http/httpClient";
import { ENV_CONFIG } from "./env";
import { DEFAULT_NETWORK_MODE } from "./networkModes";
import { parseServerConfig, type ServerConfig, type ServerConfigContext } from "./serverConfig";

const client = dynamicHttpClient(undefined, { "Cache-Control": "no-cache" });

/** The URL of a context's configuration file. The About screen shows it, too. */
export function getConfigurationURL({ networkMode, usePreviewData }: ServerConfigContext): string {
  // Preview data also selects the "-test" folder: MAIN_NET with preview data ends in
  // "-test/ads/data-preview.json". Without it, an added network such as "My network" uses the same
  // URL as MAIN_NET.
  const isTest = usePreviewData || networkMode.includes(DEFAULT_NETWORK_MODE.TEST_NET_2);
  const file = usePreviewData ? "data-preview.json" : "data.json";
  return `${ENV_CONFIG.ADVERTISE_URL}${isTest ? "-test" : ""}/ads/${file}`;
}

export async function getConfiguration(context: ServerConfigContext): Promise<ServerConfig> {
  const { data } = await client.get(getConfigurationURL(context), { timeout: 10_000 });
  const config = parseServerConfig(data);
  if (!config) throw new Error("Invalid server config");
  return config;
}
