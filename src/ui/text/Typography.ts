import type { FontFamily } from "./fontFiles";

const face = (fontFamily: FontFamily, fontSize: number, lineHeight: number) => ({
  fontFamily,
  fontSize,
  lineHeight,
});

export const Typography = {
  h1: face("SpaceGrotesk_600", 28, 36),
  h2: face("SpaceGrotesk_600", 24, 32),
  h3: face("SpaceGrotesk_500", 16, 20),
  body: face("Manrope_500", 14, 20),
  caption: face("Manrope_500", 12, 16),
  mono: face("IBMPlexMono", 14, 20),
  button: face("SpaceGrotesk_500", 16, 24),
  tabLabel: face("SpaceGrotesk_500", 12, 16),
};
