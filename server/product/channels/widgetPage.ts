/*
 * Holds the two halves of the embedded view: the script that a foreign page loads, and the HTML
 * that its iframe shows. The script fills only empty elements, so running it twice adds no second
 * frame, and it keeps the height between 240 and 1200 pixels, with 480 for none or an unreadable
 * one. It sends the origin as referrer, which the widget's route needs to recognise the site.
 */
import { html, raw } from 'hono/html';

/** The script that a site's page loads: it puts an iframe into every element that names a channel. */
export const EMBEDDING = `for (const place of document.querySelectorAll('[data-vorla-canal]:empty')) {
  const { vorlaCanal, altura, tema = '' } = place.dataset;
  const address = new URL('widget/' + encodeURIComponent(vorlaCanal), document.currentScript.src);
  address.search = new URLSearchParams({ tema });
  const frame = document.createElement('iframe');
  Object.assign(frame, { title: '#' + vorlaCanal + ' no Vorla', referrerPolicy: 'origin', src: address });
  const height = Math.min(1200, Math.max(240, Number(altura) || 480));
  frame.style.cssText = 'width:100%;border:0;border-radius:12px;height:' + height + 'px';
  place.append(frame);
}
`;

/**
 * Both fields are plain text: the template escapes them, so markup in them would show as
 * characters.
 */
export interface WidgetLine {
  name: string;
  text: string;
}

/**
 * `light-dark()` follows `color-scheme`, so a theme without a class here follows the visitor's
 * system. The reversed column in `main` keeps the view at the newest line.
 */
const STYLE = `
  html { color-scheme: light dark }
  .claro { color-scheme: light }
  .escuro { color-scheme: dark }
  body {
    display: flex; flex-direction: column; height: 100vh; margin: 0; font: 14px/1.45 system-ui, sans-serif;
    color: light-dark(#1c1a18, #f2efec); background: light-dark(#f5f3f1, #181716);
  }
  h1, footer { margin: 0; padding: 10px 14px; background: light-dark(#fff, #232120) }
  h1 { font-size: 15px }
  footer { font-size: 12px; opacity: .8 }
  main { display: flex; flex: 1; flex-direction: column-reverse; overflow: auto; padding: 6px 14px }
  p { margin: 4px 0; overflow: clip; overflow-wrap: anywhere; white-space: pre-wrap }
  bdi { font-weight: 700 }
`;

/** `lines` has the newest first. Everything in it is escaped, and the page has no script. */
export const widgetPage = (channel: string, theme: string, lines: WidgetLine[]) => {
  // Reversed because the page reads from the oldest down to the newest.
  const rows = lines.toReversed().map(({ name, text }) => html`<p><bdi>${name}</bdi> ${text}</p>`);
  return html`<!doctype html>
<html lang="pt-BR" class="${theme}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>#${channel} no Vorla</title>
<style>${raw(STYLE)}</style>
<h1>#${channel}</h1>
<main tabindex="0"><div>${rows.length ? rows : html`<p>Ninguém falou ainda.</p>`}</div></main>
<footer>Só leitura. Para conversar, entre em #${channel} no Vorla.</footer>
</html>`;
};
