// Two environments: logic is tested in plain Node.js (jsdom's own `Uint8Array` makes chain libraries reject valid
// input), screens in jsdom. Both use the browser's version of the platform layer.
const { watchPlugins: _, ...web } = require("jest-expo/web/jest-preset");

const SCRIPTS = "\\.[jt]sx?$";
const [babelJest, options] = web.transform[SCRIPTS];

const shared = {
  ...web,
  transform: {
    ...web.transform,
    [SCRIPTS]: [babelJest, { ...options, plugins: ["./tools/test/importToRequire.js"] }],
  },
  moduleNameMapper: {
    ...web.moduleNameMapper,
    "^@/(.*)$": "<rootDir>/src/$1",
    // As in tools/metro/resolveRequest.js.
    "^@walletconnect/safe-json$": "<rootDir>/src/walletconnect/kit/quickJson.ts",
  },
  transformIgnorePatterns: [
    "node_modules/(?!((jest-)?react-native(-[a-z-]+)?|@react-native(-community)?|expo(nent)?(-[a-z-]+)?|@expo(nent)?/.*|@react-navigation/.*|react-native-svg|@noble/.*|@scure/.*|micro-packed|qr|uuid)/|(@react-native|@react-native-async-storage)/)",
  ],
  testPathIgnorePatterns: ["/node_modules/", "/dist/", "/e2e/"],
};

module.exports = {
  // The tests share the machine with the bundler and the browser, so being slow for a minute must not fail them.
  testTimeout: 30_000,
  projects: [
    {
      ...shared,
      displayName: "logic",
      testEnvironment: "./tools/test/nodeEnvironment.js",
      testMatch: ["**/*.test.ts"],
      setupFiles: [...(shared.setupFiles ?? []), "<rootDir>/tools/test/setup.ts"],
    },
    {
      ...shared,
      displayName: "screens",
      testEnvironment: "./tools/test/jsdomEnvironment.js",
      testMatch: ["<rootDir>/src/**/*.test.tsx"],
      setupFiles: [...(shared.setupFiles ?? []), "<rootDir>/tools/test/setup.ts"],
      setupFilesAfterEnv: [
        ...(shared.setupFilesAfterEnv ?? []),
        "<rootDir>/tools/test/jsdomSetup.ts",
      ],
    },
  ],
};
