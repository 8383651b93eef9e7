import { photos } from "@/platform/photos";
import type { KycImageFile } from "@/platform/photos/types";

/** Photos of some megabytes take their time on a phone's line; the usual limit would cut them off each time. */
export const UPLOAD = { timeout: 120_000 };

/** A form with pictures, its parts in the order in which they are named; those without a value are left out. */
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
