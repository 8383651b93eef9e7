/*
 * Tells which app versions are the latest and the oldest accepted. Both start as the version in
 * app.json, and tests can change single fields of the saved release.
 */
import app from "../../app.json";
import type { ServiceContext } from "../service";

type Release = {
  latest_version: string;
  min_version: string;
  download_url: string;
  remind_after_hours: number;
};

export function appVersion({ route, keep }: ServiceContext) {
  const release = keep<Release>("appVersion", () => ({
    latest_version: app.expo.version,
    min_version: app.expo.version,
    download_url: "",
    remind_after_hours: 24,
  }));
  // The channel is only echoed. The release doesn't depend on it.
  route("GET /net/:network/swap-relay/swap/app-version", ({ query }) => ({
    channel: query.get("channel") ?? "",
    ...release.value,
  }));
  return {
    change: (change: Partial<Release>) => release.set({ ...release.value, ...change }),
  };
}
