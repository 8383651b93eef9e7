import monoBold from "@/assets/fonts/IBMPlexMono-Bold.ttf";
import monoLight from "@/assets/fonts/IBMPlexMono-Light.ttf";
import monoMedium from "@/assets/fonts/IBMPlexMono-Medium.ttf";
import monoRegular from "@/assets/fonts/IBMPlexMono-Regular.ttf";
import monoSemiBold from "@/assets/fonts/IBMPlexMono-SemiBold.ttf";
import bodyBold from "@/assets/fonts/Manrope-Bold.ttf";
import bodyLight from "@/assets/fonts/Manrope-Light.ttf";
import bodyMedium from "@/assets/fonts/Manrope-Medium.ttf";
import bodyRegular from "@/assets/fonts/Manrope-Regular.ttf";
import bodySemiBold from "@/assets/fonts/Manrope-SemiBold.ttf";
import displayBold from "@/assets/fonts/SpaceGrotesk-Bold.ttf";
import displayLight from "@/assets/fonts/SpaceGrotesk-Light.ttf";
import displayMedium from "@/assets/fonts/SpaceGrotesk-Medium.ttf";
import displayRegular from "@/assets/fonts/SpaceGrotesk-Regular.ttf";
import displaySemiBold from "@/assets/fonts/SpaceGrotesk-SemiBold.ttf";

/** The font files, by the names that styles use. */
export const fontFiles = {
  SpaceGrotesk_300: displayLight,
  SpaceGrotesk: displayRegular,
  SpaceGrotesk_500: displayMedium,
  SpaceGrotesk_600: displaySemiBold,
  SpaceGrotesk_Bold: displayBold,
  Manrope_300: bodyLight,
  Manrope: bodyRegular,
  Manrope_500: bodyMedium,
  Manrope_600: bodySemiBold,
  Manrope_Bold: bodyBold,
  IBMPlexMono_300: monoLight,
  IBMPlexMono: monoRegular,
  IBMPlexMono_500: monoMedium,
  IBMPlexMono_600: monoSemiBold,
  IBMPlexMono_Bold: monoBold,
};

export type FontFamily = keyof typeof fontFiles;
