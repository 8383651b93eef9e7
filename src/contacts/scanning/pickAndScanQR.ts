/*
 * Asks for access to the user's pictures, reads the picked one, and turns every outcome, even a
 * thrown error, into a `kind` that callers can switch on.
 */
import { qrScanner } from "@/platform/qrScanner";

export type AlbumScanResult =
  | { kind: "success"; data: string }
  | { kind: "noBarcode" | "cancelled" | "permissionDenied" }
  | { kind: "error"; error: unknown };

/** Reads the code in an image that the user picks. Never rejects. */
export async function pickAndScanQR(): Promise<AlbumScanResult> {
  try {
    if ((await qrScanner.askForPictures()) !== "granted") return { kind: "permissionDenied" };
    const texts = await qrScanner.readPicture();
    if (!texts) return { kind: "cancelled" };
    // If there are several codes, the first one counts. An empty list or an empty first text means
    // no barcode.
    return texts[0] ? { kind: "success", data: texts[0] } : { kind: "noBarcode" };
  } catch (error) {
    return { kind: "error", error };
  }
}
