import { readFileSync } from "node:fs";
import { gzipSync } from "node:zlib";
import { WEB_APP } from "./appBuild";

export const MAX_START_KILOBYTES = 400;

/** The gzipped size, in KB, of the scripts in the page. No screen shows until they're loaded. */
export function startSize(): number {
  const page = readFileSync(`${WEB_APP}/index.html`, "utf8");
  return gzipSize([...page.matchAll(/<script src="([^"]+)"/g)].map(([, file]) => String(file)));
}

/** The gzipped size, in KB, of these scripts from the browser build. */
export function gzipSize(scripts: readonly string[]): number {
  if (scripts.length === 0) throw new Error("There are no scripts to measure.");
  return (
    scripts.reduce((sum, file) => sum + gzipSync(readFileSync(WEB_APP + file)).length, 0) / 1024
  );
}
