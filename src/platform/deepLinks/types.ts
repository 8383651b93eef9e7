/** Links that other apps and pages pass to the wallet, each a full "norvane://..." string. */
export type DeepLinks = {
  /** The link that started the app. Every call returns the same one. */
  launchLink(): Promise<string | undefined>;
  /** Reports links that arrive while the app is running. Returns a function that stops listening. */
  onLink(listener: (link: string) => void): () => void;
};
