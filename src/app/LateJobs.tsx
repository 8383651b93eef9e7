import { FetchedLate } from "./FetchedLate";

const loadJobs = async () => (await import("./BackgroundJobs")).BackgroundJobs;

/** The jobs that run beside the screens. Without them nothing merges, and new accounts get no wallets elsewhere. */
export const LateJobs = ({ mayStart }: { mayStart: boolean }) => (
  <FetchedLate load={loadJobs} mayStart={mayStart} />
);
