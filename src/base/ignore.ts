/** Fire and forget: swallows a rejection that nobody needs to hear of. */
export const ignore = (work: Promise<unknown> | undefined): void => {
  work?.catch(() => {});
};
