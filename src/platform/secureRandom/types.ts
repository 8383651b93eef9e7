export type SecureRandom = {
  /** Makes `crypto.getRandomValues`, from which all key code draws; call it before any other module loads. */
  install(): void;
};
