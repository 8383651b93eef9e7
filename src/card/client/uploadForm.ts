import { photos } from "@/platform/photos";
import type { KycImageFile } from "@/platform/photos/types";

/**
 * Photos of several megabytes take a while on a mobile connection. With the usual timeout, they might not get through.
 */
export const UPLOAD = { timeout: 120_000 };

/** Builds a form with images. The parts keep their order, and those without a value are left out. */
export async function uploadForm(
  parts: readonly (readonly [name: string, value: string | KycImageFile | undefined])[],
): Promise<FormData> {
  const form = new FormData();
  for (const [name, value] of parts) {
    if (value === undefined) continue;
    if (typeof value === "string") form.append(name, value);
    else await photos.attach(form, name, value);
  }
  return form;
}
