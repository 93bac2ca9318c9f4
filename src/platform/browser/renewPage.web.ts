import { isBusy } from './oneTab.web';

/**
 * After a release the server no longer has the files of the screens that an older page has yet to load. Where something
 * would be lost, the browser asks before it reloads.
 */
export async function renewPage(): Promise<void> {
  // Else the answer might be the old page, from the browser's cache.
  const answer = await fetch('/', { cache: 'no-cache' });
  const page = new DOMParser().parseFromString(await answer.text(), 'text/html');
  const running = new Set([...document.scripts].map(({ src }) => src));
  // A proxy's notice has no root.
  const isNewer = !!page.getElementById('root') && [...page.scripts].some(({ src }) => !running.has(src));
  if (!answer.ok || !isNewer) return;
  if (isBusy()) addEventListener('beforeunload', (event) => event.preventDefault(), { once: true });
  location.reload();
}
