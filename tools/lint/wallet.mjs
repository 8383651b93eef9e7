// Two house rules that no stock rule covers: secrets stay out of logs, and imports go one way.
import path from "node:path";

const SECRET =
  /mnemonic|recoveryphrase|passphrase|privatekey|spendkey|viewkey|rootseed|detectorrootkey|passcode|password|secret|apikey|(access|refresh|id|auth)token/i;
const LOGGERS = new Set(["console", "handleLog"]);

function namesSecret(node) {
  if (!node || typeof node !== "object") return undefined;
  switch (node.type) {
    case "Identifier":
      return SECRET.test(node.name) ? node.name : undefined;
    case "MemberExpression":
      return namesSecret(node.property) ?? namesSecret(node.object);
    case "TemplateLiteral":
      return first(node.expressions);
    case "BinaryExpression":
    case "LogicalExpression":
      return namesSecret(node.left) ?? namesSecret(node.right);
    case "ConditionalExpression":
      return namesSecret(node.consequent) ?? namesSecret(node.alternate);
    case "CallExpression":
      return first(node.arguments);
    case "ObjectExpression":
      return first(node.properties.map((p) => (p.type === "Property" ? p.value : p.argument)));
    case "ArrayExpression":
      return first(node.elements);
    case "SpreadElement":
      return namesSecret(node.argument);
    default:
      return undefined;
  }
}

function first(nodes) {
  for (const node of nodes) {
    const found = namesSecret(node);
    if (found) return found;
  }
  return undefined;
}

const noSecretsInLogs = {
  create: (context) => ({
    CallExpression(node) {
      const callee = node.callee;
      if (callee.type !== "MemberExpression" || !LOGGERS.has(callee.object.name)) return;
      const name = first(node.arguments);
      if (name) context.report({ node, message: `"${name}" must not reach a log.` });
    },
  }),
};

// The lower rooms know no feature; only the two joining rooms know everybody's screens.
const LOWER = ["app/base", "ui/kit", "platform", "i18n"];
const ALLOWED = {
  "app/base": ["app/base", "platform", "i18n"],
  "ui/kit": ["app/base", "platform", "i18n", "ui/kit", "assets"],
  platform: ["platform"],
  i18n: ["i18n"],
};
const JOINING = ["ui/navigation", "app/root"];

const within = (file, rooms) => rooms.find((room) => file === room || file.startsWith(`${room}/`));

/** The path of an imported file below src, or undefined for a package. */
function target(file, source) {
  if (source.startsWith("@/")) return source.slice(2);
  if (!source.startsWith(".")) return undefined;
  return path.posix.normalize(path.posix.join(path.posix.dirname(file), source));
}

const importDirections = {
  create(context) {
    const full = context.filename.split(path.sep).join("/");
    const at = full.lastIndexOf("/src/");
    if (at < 0 || /\.test\.tsx?$/.test(full)) return {};
    const file = full.slice(at + 5);
    const check = (node, source) => {
      const to = typeof source === "string" ? target(file, source) : undefined;
      if (!to) return;
      const lower = within(file, LOWER);
      if (lower && !within(to, ALLOWED[lower])) {
        context.report({ node, message: `src/${lower} must not import src/${to}.` });
        return;
      }
      const screens = /^(.*)\/screens\//.exec(to)?.[1];
      const mine = screens !== undefined && file.startsWith(`${screens}/screens/`);
      const routes = /\/screens\/\w*[rR]outes$/.test(to);
      if (screens === undefined || mine || within(file, JOINING)) return;
      if (routes && file.includes("/screens/")) return;
      context.report({
        node,
        message: `Only ui/navigation and app/root import another feature's screens (src/${to}); navigate by route name.`,
      });
    };
    return {
      ImportDeclaration: (node) => check(node, node.source.value),
      ExportNamedDeclaration: (node) => node.source && check(node, node.source.value),
      ExportAllDeclaration: (node) => check(node, node.source.value),
      ImportExpression: (node) => check(node, node.source.value),
    };
  },
};

export default {
  meta: { name: "wallet" },
  rules: { "no-secrets-in-logs": noSecretsInLogs, "import-directions": importDirections },
};
