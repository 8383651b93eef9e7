// Replaces `import()` in the app. A part of the app may need several files, which the build lists in one string. All of
// them must be loaded before the part runs: Expo's own function treats a part as loaded while its shared files are
// still loading, and its screen breaks if the user opens it early. Files that are already loaded cost nothing.
//
// If a Wi-Fi network's sign-in page arrives in place of a file, that counts as loaded, too, and the browser may cache
// it under the file's URL. So if the part is still missing, its files are fetched once more, under new URLs.
//
// Whatever the cause, the error gets the name that Expo uses for a file that can't be fetched. It tells callers that
// none of the part's functions have run.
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
