// A polyfill for `field-sizing: content`: a textarea grows with its text, by its number of rows.

/** Beyond this a field scrolls. */
const MOST_ROWS = 20;

const fields = document.getElementsByTagName('textarea');
const fitted = new WeakMap<HTMLTextAreaElement, { text: string; least: number }>();

function fit(): void {
  for (const field of fields) {
    const { text, least = field.rows } = fitted.get(field) ?? {};
    if (text === field.value || !field.clientHeight) continue;
    fitted.set(field, { text: field.value, least });
    field.rows = field.value ? 1 : least;
    while (field.scrollHeight > field.clientHeight && field.rows < MOST_ROWS) field.rows += 1;
  }
}

// React writes each new value into the DOM as text too, also one that nobody typed.
new MutationObserver(fit).observe(document, { childList: true, subtree: true, characterData: true });
