/** Whether the device has a network connection; undefined while that's unknown. */
export type Reachability = {
  isConnected(): boolean | undefined;
  /** Returns a function that stops listening. */
  onChange(listener: (connected: boolean | undefined) => void): () => void;
};
