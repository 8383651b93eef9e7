import { photos } from "@/platform/photos";
import type { KycImageFile } from "@/platform/photos/types";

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
