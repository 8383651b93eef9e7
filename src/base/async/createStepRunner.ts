/**
 * Waits for the steps of a run one by one. `assertCurrent` has to throw if the run is no longer wanted. It's called
 * after each step, so that the next one doesn't start.
 */
export const createStepRunner =
  (assertCurrent: () => void) =>
  async <T>(step: Promise<T>): Promise<T> => {
    const result = await step;
    assertCurrent();
    return result;
  };
