/** Links that other apps and pages hand to the wallet, each the whole "norvane://..." text. */
export type DeepLinks = {
  /** The link that started the app; the same answer however often it is asked. */
  launchLink(): Promise<string | undefined>;
  /** Links that come while the app runs. Gives back the function that stops listening. */
  onLink(listener: (link: string) => void): () => void;
};
