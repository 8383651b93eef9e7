const { createHash } = require("node:crypto");
const { getDefaultConfig } = require("expo/metro-config");
require("./tools/metro/splitChunks");

// Public keys are pinned in React Native's own `fetch` alone. Expo would put another one in its place.
process.env.EXPO_PUBLIC_USE_RN_FETCH = "1";

const config = getDefaultConfig(__dirname);

// Build settings are written into the compiled files, but Metro's cache knows only the sources: without this a
// changed setting would be masked by a file compiled before.
const settings = Object.keys(process.env).filter((name) => name.startsWith("EXPO_PUBLIC_"));
const values = settings.sort().map((name) => `${name}=${process.env[name]}`);
config.cacheVersion = createHash("sha256").update(values.join("\0")).digest("hex");

config.transformer.asyncRequireModulePath = require.resolve("./tools/metro/importChunk");

config.resolver.assetExts.push("woff2");
config.resolver.resolveRequest = require("./tools/metro/resolveRequest");

// A module runs when something of it is first used, not all of them before the first picture.
config.transformer.getTransformOptions = async () => ({ transform: { inlineRequires: true } });

module.exports = config;
