// What the app gets in place of what a module asks for.
const { resolve } = require("node:path");

/** The package searches a long row of digits for minutes, and whoever is connected as a DApp can send one. */
const SLOW_JSON = "@walletconnect/safe-json";
const QUICK_JSON = resolve(__dirname, "../../src/walletconnect/kit/quickJson.ts");

/** "Animated" brings these two along, and with them all code for long lists. Nobody uses them; lint sees to that. */
const UNUSED = /\/Animated(FlatList|SectionList)$/;

/**
 * Phones read the faces as they are. Browsers get them packed, lossless: less to fetch, and opened in half the time.
 * `fonttools ttLib.woff2 compress FILE` packs a new one.
 */
const FONT = /(\/assets\/fonts\/.+)\.ttf$/;

module.exports = (context, name, platform) => {
  if (name === SLOW_JSON) return context.resolveRequest(context, QUICK_JSON, platform);
  // The rest lets browsers start sooner.
  if (platform !== "web") return context.resolveRequest(context, name, platform);
  if (UNUSED.test(name)) return { type: "empty" };
  return context.resolveRequest(context, name.replace(FONT, "$1.woff2"), platform);
};
