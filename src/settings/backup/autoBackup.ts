// The schedule of the automatic backup. No device that the app is built for has a cloud folder, so nothing writes a
// backup, and nothing here may claim that there is one.

export const AUTO_BACKUP_ERROR_NO_ICLOUD = "NO_ICLOUD";
export const AUTO_BACKUP_ERROR_WRITE_FAILED = "WRITE_FAILED";
export const AUTO_BACKUP_ERROR_PASSWORD_REQUIRED = "BACKUP_PASSWORD_REQUIRED";

const doNothing = (): void => undefined;

export const startAutoBackup = doNothing;
export const scheduleAutoBackup = doNothing;
export const suspendAutoBackup = doNothing;
export const resumeAutoBackup = doNothing;

/** Resolves to whether a file was written. */
export const runAutoBackup = async (): Promise<boolean> => false;

export const runAutoBackupNow = (): Promise<boolean> => runAutoBackup();
