/** Whether the device has a network connection; undefined while it can't tell. */
export type Reachability = {
  isConnected(): boolean | undefined;
  /** Gives back the function that stops listening. */
  onChange(listener: (connected: boolean | undefined) => void): () => void;
};
