import { withinTime } from "@/base/async/timeLimit";

/** The longest wait for a start, and for a pairing. */
export const WALLETCONNECT_INIT_TIMEOUT_MS = 10_000;

export const withWalletConnectInitTimeout = <T>(
  task: Promise<T>,
  timeout = WALLETCONNECT_INIT_TIMEOUT_MS,
  message = "WalletConnect init timed out",
): Promise<T> => withinTime(timeout, task, message);
