/** Shows what `openFile` opens, where no other app does. */
export const OpenedFile = () => null;
