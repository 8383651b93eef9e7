// This project's own lint rules: no secrets in logs, imports only in the allowed directions, and no payment without a
// saved record.
import path from "node:path";

const SECRET =
  /mnemonic|recoveryphrase|passphrase|privatekey|spendkey|viewkey|rootseed|detectorrootkey|passcode|password|secret|apikey|(access|refresh|id|auth)token/i;
const LOGGERS = new Set(["console", "handleLog"]);

function secretNameIn(node) {
  if (!node || typeof node !== "object") return undefined;
  switch (node.type) {
    case "Identifier":
      return SECRET.test(node.name) ? node.name : undefined;
    case "MemberExpression":
      return secretNameIn(node.property) ?? secretNameIn(node.object);
    case "TemplateLiteral":
      return firstSecretIn(node.expressions);
    case "BinaryExpression":
    case "LogicalExpression":
      return secretNameIn(node.left) ?? secretNameIn(node.right);
    case "ConditionalExpression":
      return secretNameIn(node.consequent) ?? secretNameIn(node.alternate);
    case "CallExpression":
      return firstSecretIn(node.arguments);
    case "ObjectExpression":
      return firstSecretIn(
        node.properties.map((p) => (p.type === "Property" ? p.value : p.argument)),
      );
    case "ArrayExpression":
      return firstSecretIn(node.elements);
    case "SpreadElement":
      return secretNameIn(node.argument);
    default:
      return undefined;
  }
}

function firstSecretIn(nodes) {
  for (const node of nodes) {
    const found = secretNameIn(node);
    if (found) return found;
  }
  return undefined;
}

const noSecretsInLogs = {
  create: (context) => ({
    CallExpression(node) {
      const callee = node.callee;
      if (callee.type !== "MemberExpression" || !LOGGERS.has(callee.object.name)) return;
      const name = firstSecretIn(node.arguments);
      if (name)
        context.report({
          node,
          message: `"${name}" must not be logged, since it looks like a secret.`,
        });
    },
  }),
};

// The layers, lowest first. Logic may only import from its own layer and those below it.
const LAYERS = [
  "assets",
  "platform",
  "i18n",
  "base",
  "ui",
  "user",
  "security",
  "contacts",
  "send",
  "chain/node",
  "chain/accounts",
  "chain/payout",
  "chain/price",
  "chain/payment",
  "chain/tokens",
  "chain/utxo",
  "chain/wallet",
  "otherassets",
  "layer2",
  "payments",
  "swap",
  "trade",
  "earn",
  "card",
  "mining",
  "walletconnect",
  "settings",
  "app",
];
const TOP = "app";
/** From this layer up, screens may also import the logic of higher layers, except `app`. */
const LOWEST_SCREEN_LAYER = LAYERS.indexOf("contacts");

const layerOf = (file) => LAYERS.findIndex((layer) => file.startsWith(`${layer}/`));
const isScreen = (file) => file.includes("/screens/");

/** Why the import isn't allowed, or undefined if it is. */
function problemWith(file, to) {
  // The app's name and version, which every layer may use.
  if (to === "../app.json") return undefined;
  const [mine, theirs] = [layerOf(file), layerOf(to)];
  if (mine < 0 || theirs < 0)
    return `src/${mine < 0 ? file : to} isn't in any layer. LAYERS in tools/lint/wallet.mjs lists them all.`;
  if (LAYERS[mine] === TOP) return undefined;
  const canImportUp = isScreen(file) && mine >= LOWEST_SCREEN_LAYER && LAYERS[theirs] !== TOP;
  if (theirs > mine && !canImportUp)
    return `src/${LAYERS[mine]} must not import src/${to}, which is in a higher layer.`;
  const isOwnScreen = mine === theirs && isScreen(file);
  const isRoutes = /\/screens\/\w*[rR]outes$/.test(to);
  if (isScreen(to) && !isOwnScreen && !(isRoutes && isScreen(file))) {
    return `Only src/${TOP} may import another feature's screens (src/${to}). Navigate by route name instead.`;
  }
  return undefined;
}

/** The path of an imported file below src, or undefined for a package. */
function target(file, source) {
  if (source.startsWith("@/")) return source.slice(2);
  if (!source.startsWith(".")) return undefined;
  return path.posix.normalize(path.posix.join(path.posix.dirname(file), source));
}

const importDirections = {
  create(context) {
    const full = context.filename.split(path.sep).join("/");
    const index = full.lastIndexOf("/src/");
    if (index < 0 || /\.test\.tsx?$/.test(full)) return {};
    const file = full.slice(index + 5);
    const check = (node, source) => {
      const to = typeof source === "string" ? target(file, source) : undefined;
      if (!to) return;
      const message = problemWith(file, to);
      if (message) context.report({ node, message });
    };
    return {
      ImportDeclaration: (node) => check(node, node.source.value),
      ExportNamedDeclaration: (node) => node.source && check(node, node.source.value),
      ExportAllDeclaration: (node) => check(node, node.source.value),
      ImportExpression: (node) => check(node, node.source.value),
    };
  },
};

/**
 * Functions that pay without saving a record first. If the response was lost, the payment could be sent twice. Each is
 * listed with the function to use instead.
 */
const UNKEPT_PAYMENTS = new Map([
  ["sendEVMTransaction", "runTransfer"],
  ["sendErc20Transaction", "runTransfer"],
  ["postTronTransaction", "runTransfer"],
  ["postTrxTransaction", "runTransfer"],
  ["postTrc20Transaction", "runTransfer"],
  ["signVexaNativeTransfer", "payVexa"],
  ["signVexaTokenTransfer", "payVexa"],
  ["broadcastVexaSignedTx", "payVexa"],
  ["useSubmitTransferGasless", "executeTransferGasless"],
]);

const keptPayments = {
  create(context) {
    if (/\.test\.tsx?$/.test(context.filename)) return {};
    const check = (node, name) => {
      const instead = UNKEPT_PAYMENTS.get(name?.name ?? name?.value);
      if (instead)
        context.report({
          node,
          message: `This pays without saving a record first. Use ${instead}() instead.`,
        });
    };
    return {
      ImportSpecifier: (node) => check(node, node.imported),
      ExportNamedDeclaration: (node) =>
        node.source && node.specifiers.forEach((each) => check(each, each.local)),
      // These two find functions of modules that are loaded on demand.
      MemberExpression: (node) => check(node, node.property),
      ObjectPattern: (node) => node.properties.forEach((each) => check(each, each.key)),
    };
  },
};

export default {
  meta: { name: "wallet" },
  rules: {
    "no-secrets-in-logs": noSecretsInLogs,
    "import-directions": importDirections,
    "kept-payments": keptPayments,
  },
};
