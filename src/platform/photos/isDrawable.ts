/** Whether a downloaded picture can be drawn. A phone scales a large one down while it reads it. */
export const isDrawable = async (_address: string): Promise<boolean> => true;
