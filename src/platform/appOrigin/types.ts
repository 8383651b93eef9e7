/** Where the app was loaded from ("https://host:port"); undefined when it was installed, not loaded. */
export type AppOrigin = string | undefined;
