import { build } from "esbuild";

/** Bundles code of the app to run on a page without the app. `contents` imports files relative to the root folder. */
export async function pageScript(contents: string): Promise<string> {
  const { outputFiles } = await build({
    stdin: { contents, resolveDir: process.cwd(), loader: "ts" },
    bundle: true,
    minify: true,
    write: false,
    alias: { "react-native": "react-native-web" },
    define: { "process.env.NODE_ENV": '"production"', "process.env": "{}", global: "globalThis" },
    resolveExtensions: [".web.ts", ".web.tsx", ".ts", ".tsx", ".mjs", ".js", ".json"],
  });
  return outputFiles[0]!.text;
}
