/** Phones have no wheel. */
export const marginWheelProps: object = {};
