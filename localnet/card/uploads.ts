// The photos that users send of their documents.
import type { Call } from "../service";
import { reject } from "./auth";

const PNG = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];

type Form = { text: (name: string) => string; photo: (name: string) => Promise<void> };

/** Parses a form with files. `text` and `photo` reject a missing part. Photos must be PNGs below the size limit. */
export async function readUpload({ raw, headers }: Call, maxBytes: number): Promise<Form> {
  const type = headers["content-type"] ?? "";
  // The cast is needed because React Native's types, which the whole project uses, don't have `FormData.get`.
  const form = (await new Response(new Uint8Array(raw), { headers: { "content-type": type } })
    .formData()
    .catch(() => reject(400, "The form can't be read."))) as unknown as {
    get(name: string): unknown;
  };
  return {
    text: (name) => {
      const value = form.get(name);
      return typeof value === "string" && value.trim()
        ? value.trim()
        : reject(400, `${name} is missing`);
    },
    photo: async (name) => {
      const file = form.get(name);
      if (!(file instanceof Blob)) return reject(400, `${name} is missing`);
      if (file.size >= maxBytes) reject(413, `${name} is too large`);
      const start = new Uint8Array(await file.slice(0, PNG.length).arrayBuffer());
      if (PNG.some((byte, index) => start[index] !== byte))
        reject(400, `${name} is no PNG picture`);
    },
  };
}
