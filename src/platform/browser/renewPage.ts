/** Reloads a page that is older than the app on the server; a phone has its app's files with it. */
export const renewPage = async (): Promise<void> => {};
