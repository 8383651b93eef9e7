import { useEffect, useEffectEvent, useRef } from "react";
import { pickImageFile } from "../browser/pickImageFile";
import type { Permission, QrCameraProps, QrScanner } from "./types";

/** The pause between two scans, so that the page stays responsive while the camera is on. */
const SCAN_INTERVAL_MS = 80;

/** The decoder is large, and most visits to the wallet don't need it. */
async function createDecoder() {
  const { BarcodeDetector } = await import("qr/decode.js");
  const detector = new BarcodeDetector({ formats: ["qr_code"] });
  return async (image: ImageBitmapSource) =>
    (await detector.detect(image)).map(({ rawValue }) => rawValue);
}

const turnOff = (stream: MediaStream) => stream.getTracks().forEach((track) => track.stop());

const openCamera = (): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({
    video: { facingMode: "environment", width: { ideal: 1280 }, height: { ideal: 720 } },
  });

type Watch = { signal: AbortSignal; onReady: () => void; onScanned: (text: string) => void };

async function watch(video: HTMLVideoElement, { signal, onReady, onScanned }: Watch) {
  const stream = await openCamera();
  try {
    // The scanner may have been closed while the browser was asking for permission.
    if (signal.aborted) return;
    video.srcObject = stream;
    const [read] = await Promise.all([createDecoder(), video.play()]);
    onReady();
    while (!signal.aborted) {
      // A scan can fail, for example while the device is being rotated. The next one works again.
      const [text] = await read(video).catch(() => []);
      if (text !== undefined && !signal.aborted) onScanned(text);
      await new Promise((resolve) => setTimeout(resolve, SCAN_INTERVAL_MS));
    }
  } finally {
    turnOff(stream);
  }
}

function Camera({ onReady, onMissing, onScanned }: QrCameraProps) {
  const video = useRef<HTMLVideoElement>(null);
  const ready = useEffectEvent(() => onReady());
  const missing = useEffectEvent(() => onMissing());
  const scanned = useEffectEvent((text: string) => onScanned(text));
  useEffect(() => {
    const closing = new AbortController();
    const { signal } = closing;
    watch(video.current!, {
      signal,
      onReady: () => !signal.aborted && ready(),
      onScanned: (text) => scanned(text),
    }).catch(() => !signal.aborted && missing());
    return () => closing.abort();
  }, []);
  return (
    <video
      ref={video}
      muted
      playsInline
      aria-hidden
      style={{ position: "absolute", width: "100%", height: "100%", objectFit: "cover" }}
    />
  );
}

async function cameraState(): Promise<PermissionState> {
  try {
    return (await navigator.permissions.query({ name: "camera" })).state;
  } catch {
    // Some browsers don't report this permission.
    return "prompt";
  }
}

async function askForCamera(): Promise<Permission> {
  // Pages without https have no `mediaDevices`.
  const devices = navigator.mediaDevices as MediaDevices | undefined;
  if (!devices || (await cameraState()) === "granted") return "granted";
  try {
    turnOff(await openCamera());
  } catch (error) {
    if (!(error instanceof DOMException) || error.name !== "NotAllowedError") return "granted";
    return (await cameraState()) === "denied" ? "blocked" : "denied";
  }
  return "granted";
}

/** Photos can be larger than what browsers and the decoder can handle. */
const MAX_SIDE = 4000;

async function openBitmap(picture: File): Promise<ImageBitmap> {
  const whole = await createImageBitmap(picture);
  const scale = MAX_SIDE / Math.max(whole.width, whole.height);
  if (scale >= 1) return whole;
  const resizeWidth = Math.round(whole.width * scale);
  return createImageBitmap(whole, { resizeWidth, resizeQuality: "high" });
}

export const qrScanner = {
  askForCamera,
  Camera,
  // Browsers only pass on the image that the user picks, so no permission is needed.
  askForPictures: async (): Promise<Permission> => "granted",
  readPicture: async () => {
    const picture = await pickImageFile();
    if (!picture) return undefined;
    const [read, bitmap] = await Promise.all([createDecoder(), openBitmap(picture)]);
    return read(bitmap).finally(() => bitmap.close());
  },
} satisfies QrScanner;
