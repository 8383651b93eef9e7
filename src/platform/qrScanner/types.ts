import type { ComponentType } from "react";

/** After "denied" the app can ask again; "blocked" can only be changed in the system's settings. */
export type Permission = "granted" | "denied" | "blocked";

export type QrCameraProps = {
  /** Called once the camera delivers images. */
  onReady: () => void;
  /** Called if the camera can't be used, for example because there is none or another program is using it. */
  onMissing: () => void;
  /** May be called repeatedly with the same code. */
  onScanned: (text: string) => void;
};

export type QrScanner = {
  /** Also "granted" on a device without a camera, since no one refused permission. */
  askForCamera(): Promise<Permission>;
  /** Fills its parent with the camera's view. The camera turns off when this unmounts. */
  Camera: ComponentType<QrCameraProps>;
  askForPictures(): Promise<Permission>;
  /** Lets the user pick an image and returns the contents of its QR codes; undefined if the user cancels. */
  readPicture(): Promise<string[] | undefined>;
};
