/**
 * A Babel plugin. Jest runs CommonJS without `import()`, so parts of the app that are loaded on demand are loaded with
 * `require()` instead.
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
