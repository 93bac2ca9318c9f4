/** The viewer for what `openFile` shows inside the app; a phone hands files to other apps. */
export const OpenedFile = () => null;
