// When the automatic backup runs. No device that the app is built for has a cloud folder: nothing writes a backup, and
// nothing here may tell of one.

export const AUTO_BACKUP_ERROR_NO_ICLOUD = "NO_ICLOUD";
export const AUTO_BACKUP_ERROR_WRITE_FAILED = "WRITE_FAILED";
export const AUTO_BACKUP_ERROR_PASSWORD_REQUIRED = "BACKUP_PASSWORD_REQUIRED";

const doNothing = (): void => undefined;

export const startAutoBackup = doNothing;
export const scheduleAutoBackup = doNothing;
export const suspendAutoBackup = doNothing;
export const resumeAutoBackup = doNothing;

/** Whether it has written a file. */
export const runAutoBackup = async (): Promise<boolean> => false;

export const runAutoBackupNow = (): Promise<boolean> => runAutoBackup();
