/**
 * Returns a function that waits for one step of a run, and then calls `assertCurrent`. That must throw if the run is no
 * longer wanted, so that the next step doesn't start.
 */
export const createStepRunner =
  (assertCurrent: () => void) =>
  async <T>(step: Promise<T>): Promise<T> => {
    const result = await step;
    assertCurrent();
    return result;
  };
