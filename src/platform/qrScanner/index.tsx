import { Camera, CameraView } from "expo-camera";
import { launchImageLibraryAsync, requestMediaLibraryPermissionsAsync } from "expo-image-picker";
import { StyleSheet } from "react-native";
import type { Permission, QrCameraProps, QrScanner } from "./types";

const permissionIn = (response: { granted: boolean; canAskAgain: boolean }): Permission => {
  if (response.granted) return "granted";
  return response.canAskAgain ? "denied" : "blocked";
};

const QrCamera = ({ onReady, onMissing, onScanned }: QrCameraProps) => (
  <CameraView
    style={StyleSheet.absoluteFill}
    facing="back"
    ratio="16:9"
    barcodeScannerSettings={{ barcodeTypes: ["qr"] }}
    onCameraReady={onReady}
    onMountError={onMissing}
    onBarcodeScanned={({ data }) => onScanned(data)}
  />
);

export const qrScanner = {
  askForCamera: async () => permissionIn(await Camera.requestCameraPermissionsAsync()),
  Camera: QrCamera,
  askForPictures: async () => permissionIn(await requestMediaLibraryPermissionsAsync()),
  readPicture: async () => {
    const { assets } = await launchImageLibraryAsync({ mediaTypes: ["images"], quality: 1 });
    const picture = assets?.[0];
    if (!picture) return undefined;
    return (await Camera.scanFromURLAsync(picture.uri, ["qr"])).map(({ data }) => data);
  },
} satisfies QrScanner;
