/**
 * Jest runs CommonJS, which knows no `import()`: parts of the app that are loaded on first use are required then.
 * A Babel plugin.
 */
module.exports = ({ template }) => ({
  visitor: {
    CallExpression(path) {
      if (path.node.callee.type !== "Import") return;
      const load = template.expression("Promise.resolve().then(() => require(PART))");
      path.replaceWith(load({ PART: path.node.arguments[0] }));
    },
  },
});
