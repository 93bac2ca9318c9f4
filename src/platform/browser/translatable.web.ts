// A page translator takes texts out of the page and puts elements in their place. React would go on changing and
// removing its own texts, which are no longer there. So a browser that may offer to translate gets each text that React
// makes beside other content in an element, which stays. An SVG shows no such element: its texts have to be of one piece.

const nodeValue = {
  set(this: HTMLElement, text: string) {
    this.textContent = text;
  },
};

function textElement(text: string): Text {
  const element = Object.assign(document.createElement('span'), { textContent: text });
  // React looks for the listeners of a pressed element by the marks that it puts on it, which don't fit for a text.
  queueMicrotask(() => {
    for (const mark of Object.keys(element)) Reflect.deleteProperty(element, mark);
  });
  return Object.defineProperty(element, 'nodeValue', nodeValue) as unknown as Text;
}

if (!navigator.language.startsWith('pt')) document.createTextNode = textElement;

export {};
