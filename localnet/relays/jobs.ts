import type { ServiceContext } from "../service";

/**
 * Runs jobs in the background, one step after each pause. `step` resolves to whether there's more to do. It must save
 * its results before it resolves, since the network may stop at any moment.
 */
export function createJobRunner(
  { atEnd }: Pick<ServiceContext, "atEnd">,
  pause: () => number,
  step: (id: string) => Promise<boolean>,
): (id: string) => void {
  const timers = new Set<ReturnType<typeof setTimeout>>();
  let isOver = false;
  atEnd(() => {
    isOver = true;
    timers.forEach(clearTimeout);
  });

  const runStep = async (id: string) => {
    try {
      if (!(await step(id))) return;
    } catch (error) {
      // When the network ends, the chains stop first, so jobs that still read them fail.
      if (isOver) return;
      console.error("[local network]", error);
    }
    startJob(id);
  };
  const startJob = (id: string) => {
    if (isOver) return;
    const timer = setTimeout(() => {
      timers.delete(timer);
      void runStep(id);
    }, pause());
    timers.add(timer);
  };
  return startJob;
}
