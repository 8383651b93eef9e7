// Photos of documents, scaled down to the service's size limit.
import { bn, floor } from "@/base/amounts/decimal";
import type { TextKey } from "@/i18n/keys";
import { photos } from "@/platform/photos";
import type { KycImageFile, PhotoSource } from "@/platform/photos/types";

export const DEFAULT_MAX_IMAGE_BYTES = 10_485_760;
const MEGABYTE = 1_048_576;
/** The photo's longer side in pixels, for each attempt. */
const SIDES = [1600, 1200, 900, 600];

/** Never rounded up, so that the user isn't told a limit higher than the real one. */
const formatLimitMb = (bytes: number): string => bn(floor(bytes / MEGABYTE, 1)).toFixed();

async function toPng(picked: string, maxBytes: number): Promise<KycImageFile | undefined> {
  const { width, height } = await photos.sizeOf(picked);
  const longest = Math.max(width, height);
  let tried: number | undefined;
  for (const target of SIDES) {
    const side = Math.min(longest, target);
    if (side === tried) continue;
    tried = side;
    const isSmaller = longest > target;
    const resized = width >= height ? { width: target } : { height: target };
    const { uri, bytes } = await photos.toPng(picked, isSmaller ? resized : undefined);
    if (!bytes || bytes < 0) throw new Error("The file's size can't be read");
    if (bytes < maxBytes) return { uri, name: `kyc-${Date.now()}.png`, type: "image/png" };
  }
  return undefined;
}

type PickedImage = {
  image?: KycImageFile;
  errorKey?: TextKey;
  errorParams?: { limit: string };
};

/** Lets the user take or pick a photo. Returns neither an image nor an error if they cancel. */
export async function pickKycImage(
  source: PhotoSource,
  maxBytes = DEFAULT_MAX_IMAGE_BYTES,
): Promise<PickedImage> {
  try {
    const permission = await photos.ask(source);
    if (source === "camera" && permission !== "granted") {
      return { errorKey: "card:kyc.errCameraPermission" };
    }
    // If the system can still ask for permission, it does so when the photo picker opens.
    if (permission === "blocked") return { errorKey: "card:kyc.errPhotoPermission" };
    const picked = await photos.pick(source);
    if (!picked) return {};
    const image = await toPng(picked, maxBytes);
    if (image) return { image };
    return {
      errorKey: "card:kyc.errImageSize",
      errorParams: { limit: formatLimitMb(maxBytes) },
    };
  } catch {
    return { errorKey: "card:kyc.errImageConvert" };
  }
}
