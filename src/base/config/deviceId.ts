import { appInfo } from "@/platform/appInfo";

/** The device's own ID. The hash of the passcode includes it, so with another ID, every passcode would be wrong. */
export const getDeviceId = (): Promise<string> => appInfo.deviceId();
