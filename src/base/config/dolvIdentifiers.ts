/**
 * The dollar token's identifiers on the two chains of the local network, which imports them from here. Builds for other
 * networks set their own in the build settings.
 */
export const DOLV_IDENTIFIERS = {
  main: "d01fa7e1c25b4830967de1f3a4c8b27059ee3d6418ab70cf92d5361be08c4a11",
  test: "d01f7e57c25b4830967de1f3a4c8b27059ee3d6418ab70cf92d5361be08c4a22",
};
