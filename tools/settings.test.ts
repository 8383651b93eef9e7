import { readFileSync } from "node:fs";

test(".env.example lists every build setting of the app, and no others", () => {
  const named = (file: string, pattern: RegExp) =>
    [...readFileSync(file, "utf8").matchAll(pattern)].map(([, name]) => name);
  const read = new Set(
    ["src/base/config/env.ts", "index.ts"].flatMap((file) =>
      named(file, /process\.env\.EXPO_PUBLIC_(\w+)/g),
    ),
  );
  expect(read.size).toBeGreaterThan(20);
  expect(new Set(named(".env.example", /^#?EXPO_PUBLIC_(\w+)=/gm))).toEqual(read);
});
