import { appInfo } from "@/platform/appInfo";

/** The device's own id. The stored passcode is derived from it: another id makes every passcode wrong. */
export const getDeviceId = (): Promise<string> => appInfo.deviceId();
