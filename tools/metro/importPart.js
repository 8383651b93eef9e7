// What "import()" becomes in the app. A part may need several files; the build names them in one text. All of them
// are there before the part runs: Expo's own function takes a part whose shared files are still on their way for a
// loaded one, and its screen breaks when somebody opens it early. Files that are there cost nothing.
module.exports = async function importPart(id, filesOf, name) {
  const load = globalThis.__loadBundleAsync;
  const files = filesOf?.[id];
  if (load && files) await Promise.all(files.split(" ").map(load));
  return require.importAll(id, name);
};
