import { existsSync, readdirSync } from "node:fs";
import path from "node:path";

test("a browser's file ends like its phone's: else the bundler takes the phone's for both", () => {
  const files = readdirSync("src", { recursive: true, encoding: "utf8" });
  const browserFiles = files.filter((file) => /\.web\.tsx?$/.test(file));
  expect(browserFiles.length).toBeGreaterThan(20);
  const other = (file: string) => path.join("src", file.replace(".web.", "."));
  expect(browserFiles.filter((file) => !existsSync(other(file)))).toEqual([]);
});
