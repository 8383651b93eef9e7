import { photos } from "@/platform/photos";
import type { KycImageFile } from "@/platform/photos/types";

/**
 * Photos of several megabytes take a while on a mobile connection. With the usual timeout, they might not get through.
 */
export const UPLOAD = { timeout: 120_000 };

/**
 * Builds a form with images. `names` has the service's name for each value, in the order of the form. Those without a
 * value are left out.
 */
export async function uploadForm<Values extends { [Key in keyof Values]?: string | KycImageFile }>(
  values: Values,
  names: Record<keyof Values, string>,
): Promise<FormData> {
  const form = new FormData();
  for (const key of Object.keys(names) as (keyof Values)[]) {
    const value: string | KycImageFile | undefined = values[key];
    if (value === undefined) continue;
    if (typeof value === "string") form.append(names[key], value);
    else await photos.attach(form, names[key], value);
  }
  return form;
}
