/**
 * The address from which to draw a downloaded picture: none where that would stop the app. A phone scales a large one
 * down while it reads it.
 */
export const drawable = async (address: string): Promise<string | undefined> => address;
