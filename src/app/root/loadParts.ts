type Load = (path: string) => Promise<void>;

/**
 * A part of the app that is loaded on first use may need several files: the build names them in one text. Call it
 * once the app is registered, which sets the loader; parts are loaded only after that.
 */
export function loadPartsWithTheirFiles(): void {
  const scope = globalThis as { __loadBundleAsync?: Load };
  const load = scope.__loadBundleAsync;
  if (!load) return;
  scope.__loadBundleAsync = async (files) => {
    await Promise.all(files.split(" ").map(load));
  };
}
