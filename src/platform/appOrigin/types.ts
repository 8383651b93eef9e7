/** Where the app was loaded from ("https://host:port"); undefined if it was installed. */
export type AppOrigin = string | undefined;
