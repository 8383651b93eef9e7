import type { ComponentType } from "react";

/** After "denied" it can be asked again; "blocked" is lifted in the system's settings only. */
export type Permission = "granted" | "denied" | "blocked";

export type QrCameraProps = {
  /** It delivers pictures. */
  onReady: () => void;
  /** There is none, or another program holds it. */
  onMissing: () => void;
  /** May tell of the same code again, for as long as the camera is mounted. */
  onScanned: (text: string) => void;
};

export type QrScanner = {
  /** Also "granted" on a device without a camera: nothing there has refused it. */
  askForCamera(): Promise<Permission>;
  /** Fills its parent with what the camera sees; off when unmounted. */
  Camera: ComponentType<QrCameraProps>;
  askForPictures(): Promise<Permission>;
  /** Lets the user pick a picture and tells what the codes in it say; undefined when he picks none. */
  readPicture(): Promise<string[] | undefined>;
};
