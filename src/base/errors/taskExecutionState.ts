/** The state of a remote request as one value. */
export const TaskExecutionState = {
  PENDING: "PENDING",
  SUCCESS: "SUCCESS",
  ERROR: "ERROR",
  IDLE: "IDLE",
} as const;
export type TaskExecutionState = (typeof TaskExecutionState)[keyof typeof TaskExecutionState];

type Flags = { isError: boolean; isSuccess: boolean; isIdle?: boolean };

export function getTaskExecutionState({ isError, isSuccess, isIdle }: Flags): TaskExecutionState {
  if (isIdle) return TaskExecutionState.IDLE;
  if (isError) return TaskExecutionState.ERROR;
  return isSuccess ? TaskExecutionState.SUCCESS : TaskExecutionState.PENDING;
}
