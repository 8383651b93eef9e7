import { existsSync, readdirSync } from "node:fs";
import path from "node:path";

// If the extensions differ, the bundler may use the phone version in browsers, too.
test("every browser version of a file has a phone version with the same extension", () => {
  const files = readdirSync("src", { recursive: true, encoding: "utf8" });
  const browserFiles = files.filter((file) => /\.web\.tsx?$/.test(file));
  expect(browserFiles.length).toBeGreaterThan(20);
  const other = (file: string) => path.join("src", file.replace(".web.", "."));
  expect(browserFiles.filter((file) => !existsSync(other(file)))).toEqual([]);
});
