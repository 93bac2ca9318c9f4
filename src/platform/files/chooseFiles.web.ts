let open: HTMLInputElement | undefined;

/** Opens the browser's file dialog. Older browsers fire no event when it is cancelled: the promise stays pending. */
export const chooseFiles = (accept: string, { multiple = false, capture = false } = {}): Promise<File[]> =>
  new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple, hidden: true });
    if (capture) input.capture = 'environment';
    const finish = () => {
      input.remove();
      resolve([...(input.files ?? [])]);
    };
    input.onchange = finish;
    input.oncancel = finish;
    // Safari may garbage-collect an input outside the DOM, and the choice with it.
    open?.remove();
    open = input;
    document.body.append(input);
    input.click();
  });
