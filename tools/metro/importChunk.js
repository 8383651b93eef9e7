// What "import()" becomes in the app. A part may need several files; the build names them in one text. All of them
// are there before the part runs: Expo's own function takes a part whose shared files are still on their way for a
// loaded one, and its screen breaks when somebody opens it early. Files that are there cost nothing.
//
// The sign-in page of a Wi-Fi in place of a file counts as loaded, too, and the browser may keep it under that
// address. So whatever did not bring the part is fetched once more under an address of its own.
//
// Whatever has kept a part away, its failure bears the name that Expo gives to a file that doesn't come: whoever needed
// the part has not begun, and can say so.
async function fetchChunk(id, files, name) {
  const load = globalThis.__loadBundleAsync;
  await Promise.all(files.map(load));
  try {
    return require.importAll(id, name);
  } catch {
    const loadFresh = (file) => load(`${file}${file.includes("?") ? "&" : "?"}anew=${Date.now()}`);
    await Promise.all(files.map(loadFresh));
    return require.importAll(id, name);
  }
}

module.exports = async function importChunk(id, filesOf, name) {
  const files = filesOf?.[id]?.split(" ");
  if (!globalThis.__loadBundleAsync || !files) return require.importAll(id, name);
  try {
    return await fetchChunk(id, files, name);
  } catch (cause) {
    const chunkError = new Error("A part of the app could not be fetched", { cause });
    throw Object.assign(chunkError, { name: "AsyncRequireError" });
  }
};
