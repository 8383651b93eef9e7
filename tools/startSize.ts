import { readFileSync } from "node:fs";
import { gzipSync } from "node:zlib";
import { WEB_APP } from "./appBuild";

export const MOST_START_KILOBYTES = 400;

/** Of the scripts that the page names: no screen shows before they are there. In KB, packed. */
export function startSize(): number {
  const page = readFileSync(`${WEB_APP}/index.html`, "utf8");
  const scripts = [...page.matchAll(/<script src="([^"]+)"/g)].map(([, file]) => WEB_APP + file);
  const bytes = scripts.reduce((sum, file) => sum + gzipSync(readFileSync(file)).length, 0);
  if (bytes === 0) throw new Error("The page names no scripts.");
  return bytes / 1024;
}
