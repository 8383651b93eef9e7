// Expo puts all modules that several lazy-loaded parts of the app share into one file, and loads it before the first
// screen, so every feature would slow down startup. Here, that file isn't loaded until a part needs it, and large
// groups of shared modules get files of their own, which load with the parts that need them. importChunk.js loads the
// files.
const { resolve } = require("node:path");
const names = require("@expo/metro-config/build/serializer/computeChunkFilenames");
const { Chunk } = require("@expo/metro-config/build/serializer/serializeChunks");

/** In characters of uncompressed code. */
const MIN_SHARED_SIZE = 100_000;

/**
 * The parts that open first, in this order. What each of them shares with other parts goes into a file of its own, so
 * that it doesn't have to wait for other screens' code.
 */
const OPENED_FIRST = [
  ["src/chain/accounts/screens/SetupAccount.tsx"],
  ["src/app/navigation/home/Navigation.tsx", "src/app/navigation/home/Wallet.tsx"],
  [
    "src/app/BackgroundJobs.tsx",
    "src/app/notices/Notices.tsx",
    "src/app/notices/StackNotices.tsx",
    "src/swap/thorchain/banners/RunningThorchainOrders.tsx",
    // A background job uses it at each startup to check what became of signed deposits.
    "src/swap/thorchain/deposit/depositRepository.ts",
  ],
];

/** Not counting the file with the app's own code. */
const LIBRARY_FILES = 2;

const isAsync = ({ data }) => Boolean(data.data.asyncType);
const dependenciesOf = (module) =>
  [...module.dependencies.values()].filter(({ absolutePath }) => absolutePath);

/** The module and everything that it imports statically, directly or indirectly. */
function closureOf(graph, path, found = new Set()) {
  const module = graph.dependencies.get(path);
  if (!module || found.has(module)) return found;
  found.add(module);
  for (const dependency of dependenciesOf(module)) {
    if (!isAsync(dependency)) closureOf(graph, dependency.absolutePath, found);
  }
  return found;
}

const sizeOf = (modules) =>
  modules.reduce((sum, { output }) => sum + (output[0]?.data.code?.length ?? 0), 0);

function splitCommon(chunks, chunksByPath) {
  const common = [...chunks].find(({ name }) => name === "/__common.js");
  if (!common) return;
  const { graph, options } = common;
  for (const chunk of chunks) chunk.requiredChunks.delete(common);
  common.isAsync = true;

  let count = 0;
  const addSharedChunk = (modules) => {
    if (modules.length === 0) return;
    const shared = new Chunk(`/shared${++count}.js`, modules, graph, options, true, true);
    chunks.add(shared);
    for (const module of modules) {
      common.deps.delete(module);
      chunksByPath.set(module.path, shared);
    }
  };

  for (const files of OPENED_FIRST) {
    const needed = new Set();
    for (const file of files) {
      if (!graph.dependencies.has(resolve(file)))
        throw new Error(
          `The app no longer contains ${file}. Update OPENED_FIRST in tools/metro/splitChunks.js.`,
        );
      closureOf(graph, resolve(file), needed);
    }
    addSharedChunk([...needed].filter((module) => common.deps.has(module)));
  }

  const usersOf = new Map([...common.deps].map((module) => [module, []]));
  for (const chunk of chunks) {
    if (chunk === common || !chunk.isAsync) continue;
    const needed = new Set();
    for (const entry of chunk.entries) closureOf(graph, entry.path, needed);
    for (const module of needed) usersOf.get(module)?.push(chunk.name);
  }
  const groups = new Map();
  for (const [module, users] of usersOf) {
    const group = groups.get(users.join()) ?? [];
    groups.set(users.join(), [...group, module]);
  }
  for (const modules of groups.values()) {
    if (sizeOf(modules) >= MIN_SHARED_SIZE) addSharedChunk(modules);
  }
  if (common.deps.size === 0) chunks.delete(common);
}

/**
 * Splits the libraries loaded before the first screen into files of similar size, which browsers load in parallel.
 * These files also stay in the browser's cache when only the app's own code changes.
 */
function splitStart(chunks, chunksByPath) {
  const entry = [...chunks].find(({ isEntry, isAsync }) => isEntry && !isAsync);
  // Without a separate file for the runtime, the bundle is meant to be a single file, as on phones.
  if (!entry || entry.requiredChunks.size === 0) return;
  const libraries = [...entry.deps].filter(({ path }) => path.includes("/node_modules/"));
  const maxSize = sizeOf(libraries) / LIBRARY_FILES;
  const files = [[]];
  for (const module of libraries.sort((a, b) => (a.path < b.path ? -1 : 1))) {
    if (sizeOf(files[0]) > maxSize) files.unshift([]);
    files[0].push(module);
  }
  const before = [...entry.requiredChunks];
  for (const [index, modules] of files.entries()) {
    const libraryChunk = new Chunk(
      `/libraries${index + 1}.js`,
      modules,
      entry.graph,
      entry.options,
      false,
      true,
    );
    for (const chunk of before) libraryChunk.requiredChunks.add(chunk);
    chunks.add(libraryChunk);
    entry.requiredChunks.add(libraryChunk);
    for (const module of modules) {
      entry.deps.delete(module);
      chunksByPath.set(module.path, libraryChunk);
    }
  }
}

/** The files to load before the module can run. */
function chunksFor(graph, path, chunksByPath) {
  const chunks = [...closureOf(graph, path)].map((module) => chunksByPath.get(module.path));
  return [...new Set(chunks)].filter((chunk) => chunk?.isAsync);
}

const { precomputeChunkFilenames } = names;
names.precomputeChunkFilenames = (chunking) => {
  splitCommon(chunking.chunks, chunking.chunksByPath);
  splitStart(chunking.chunks, chunking.chunksByPath);
  return precomputeChunkFilenames(chunking);
};

const asyncPathsIn = ({ deps }) =>
  [...deps]
    .flatMap(dependenciesOf)
    .filter(isAsync)
    .map(({ absolutePath }) => absolutePath);

Chunk.prototype.getAsyncChunkTargets = function getAsyncChunkTargets(chunksByPath) {
  if (this.options.includeAsyncPaths) return new Set();
  this.targets ??= new Set(
    asyncPathsIn(this).flatMap((path) => chunksFor(this.graph, path, chunksByPath)),
  );
  return this.targets;
};

Chunk.prototype.getComputedPathsForAsyncDependencies = function getPaths(chunksByPath, filenames) {
  if (this.options.includeAsyncPaths) return null;
  const paths = {};
  for (const path of asyncPathsIn(this)) {
    const chunks = chunksFor(this.graph, path, chunksByPath);
    if (chunks.length > 0)
      paths[path] = chunks.map((chunk) => `/${filenames.get(chunk)}`).join(" ");
  }
  return paths;
};
