import { readFileSync } from "node:fs";
import { gzipSync } from "node:zlib";
import { WEB_APP } from "./appBuild";

export const MAX_START_KILOBYTES = 400;

/** Of the scripts that the page names: no screen shows before they are there. In KB, packed. */
export function startSize(): number {
  const page = readFileSync(`${WEB_APP}/index.html`, "utf8");
  return gzipSize([...page.matchAll(/<script src="([^"]+)"/g)].map(([, file]) => String(file)));
}

/** Of these scripts of the browser's build. In KB, packed. */
export function gzipSize(scripts: readonly string[]): number {
  if (scripts.length === 0) throw new Error("There are no scripts to measure.");
  return (
    scripts.reduce((sum, file) => sum + gzipSync(readFileSync(WEB_APP + file)).length, 0) / 1024
  );
}
