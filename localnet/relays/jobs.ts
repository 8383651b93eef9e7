import type { Desk } from "../service";

/**
 * Takes jobs on by themselves, one step after each pause. `step` resolves to whether there is more to do; whatever
 * it has found out must be kept before, since the network may stop at any moment.
 */
export function openJobs(
  { atEnd }: Pick<Desk, "atEnd">,
  pause: () => number,
  step: (id: string) => Promise<boolean>,
): (id: string) => void {
  const timers = new Set<ReturnType<typeof setTimeout>>();
  let isOver = false;
  atEnd(() => {
    isOver = true;
    timers.forEach(clearTimeout);
  });

  const startJob = async (id: string) => {
    try {
      if (!(await step(id))) return;
    } catch (error) {
      // The chains end before the jobs that still look at them.
      if (isOver) return;
      console.error("[local network]", error);
    }
    start(id);
  };
  const start = (id: string) => {
    if (isOver) return;
    const timer = setTimeout(() => {
      timers.delete(timer);
      void startJob(id);
    }, pause());
    timers.add(timer);
  };
  return start;
}
