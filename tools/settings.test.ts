import { readFileSync } from "node:fs";

test(".env.example names every build setting of the app, and no other", () => {
  const named = (file: string, pattern: RegExp) =>
    new Set([...readFileSync(file, "utf8").matchAll(pattern)].map(([, name]) => name));
  const read = named("src/base/config/env.ts", /process\.env\.EXPO_PUBLIC_(\w+)/g);
  expect(read.size).toBeGreaterThan(20);
  expect(named(".env.example", /^#?EXPO_PUBLIC_(\w+)=/gm)).toEqual(read);
});
