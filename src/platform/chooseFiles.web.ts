/** Opens the browser's file dialog. Older browsers never tell that somebody chose nothing; the promise then stays open. */
export const chooseFiles = (accept: string, { multiple = false, capture = false } = {}): Promise<File[]> =>
  new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple });
    if (capture) input.capture = 'environment';
    input.onchange = () => resolve([...(input.files ?? [])]);
    input.oncancel = () => resolve([]);
    input.click();
  });
