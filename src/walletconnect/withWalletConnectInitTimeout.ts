import { withTimeout } from "@/base/async/withTimeout";

/** How long to wait for the service to start, and for a pairing. */
export const WALLETCONNECT_INIT_TIMEOUT_MS = 10_000;

export const INIT_TIMED_OUT = "WalletConnect init timed out";

export const withWalletConnectInitTimeout = <T>(
  task: Promise<T>,
  timeout = WALLETCONNECT_INIT_TIMEOUT_MS,
  message = INIT_TIMED_OUT,
): Promise<T> => withTimeout(timeout, task, message);
