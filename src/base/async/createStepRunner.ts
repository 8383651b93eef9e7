/**
 * Waits for the steps of a run one by one. `assertCurrent` throws when the run is no longer wanted: after each wait, so
 * that nothing follows which nobody wants.
 */
export const createStepRunner =
  (assertCurrent: () => void) =>
  async <T>(step: Promise<T>): Promise<T> => {
    const result = await step;
    assertCurrent();
    return result;
  };
