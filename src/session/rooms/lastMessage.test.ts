/*
 * Checks which event counts as a room's last message and what text stands for it in the list.
 * Small builders make real `MatrixEvent`s, and `preview` sends them through `lastMessage` and then
 * `previewText`, with Ana as the reader. The tables try single events; the block at the end passes
 * several, oldest first, where skipping, deletion and edits decide.
 */
import { MatrixEvent } from 'matrix-js-sdk';
import { describe, expect, it } from 'vitest';
import { lastMessage, previewText } from './lastMessage';

const ME = '@ana:srv';

/**
 * Gives each event an id of its own, by which an edit finds its target, and a later timestamp.
 */
let count = 0;
const event = (content: unknown, type = 'm.room.message', sender = '@bia:srv') => {
  count += 1;
  return new MatrixEvent({ type, sender, content: content as object, event_id: `$${count}`, origin_server_ts: count });
};
const said = (body: string, sender?: string) => event({ msgtype: 'm.text', body }, 'm.room.message', sender);
const edit = (target: MatrixEvent, body: unknown, sender?: string) =>
  event(
    {
      msgtype: 'm.text',
      body: `* ${body}`,
      'm.new_content': { msgtype: 'm.text', body },
      'm.relates_to': { rel_type: 'm.replace', event_id: target.getId() },
    },
    'm.room.message',
    sender,
  );

const preview = (...events: MatrixEvent[]) => {
  const last = lastMessage(events, () => true);
  const names = new Map([[ME, 'Ana']]);
  return last && previewText(last, last.event.getSender() === ME, (userId) => names.get(userId));
};

// The long text is 119 letters and an emoji of two UTF-16 units: 121 against a limit of 120. A cut
// at 120 would leave half an emoji, so it goes as a whole.
it.each([
  ['a voice message', { msgtype: 'm.audio', body: 'x' }, 'Mensagem de voz'],
  ['a picture', { msgtype: 'm.image', body: 'x.png' }, '📷 Foto'],
  ['a video', { msgtype: 'm.video', body: 'gato.mp4' }, 'gato.mp4'],
  ['a file', { msgtype: 'm.file', body: 'a.pdf' }, '📎 a.pdf'],
  ['a file without a name', { msgtype: 'm.file' }, '📎 Arquivo'],
  ['a place', { msgtype: 'm.location', body: 'x' }, '📍 Localização'],
  ['a person', { msgtype: 'm.text', body: 'x', 'net.brevantis.contact': { user_id: ME } }, '👤 Contato'],
  ['a verification', { msgtype: 'm.key.verification.request' }, '🔑 pediu para conferir os emojis'],
  ['a reply', { msgtype: 'm.text', body: '> <@bia:srv> oi\n\noi  \n você' }, 'oi você'],
  ['colours and people', { msgtype: 'm.text', body: '\u000304,01oi\u000f @ana:srv e @zed:srv' }, 'oi @Ana e @zed'],
  [
    'a mention of another client',
    { msgtype: 'm.text', body: '[@ana:srv](https://matrix.to/#/@ana:srv) oi' },
    '@Ana oi',
  ],
  ['a long text', { msgtype: 'm.text', body: `${'a'.repeat(119)}😀` }, 'a'.repeat(119)],
  ['a body that is no text', { msgtype: 'm.text', body: { a: 1 } }, ''],
  ['a type that is no text', { msgtype: ['m.audio'], body: 'oi', 'm.relates_to': 5 }, 'oi'],
  ['no content at all', null, ''],
])('shows %s', (_name, content, shown) => {
  expect(preview(event(content))).toBe(shown);
});

// A call without an `action` counts as a started one, or the video call would have no preview.
it.each([
  ['a sticker', 'm.sticker', { body: 'Gato', url: 'mxc://srv/a' }, '📷 Foto', '📷 Foto'],
  ['a nudge', 'app.quindaro.nudge', {}, 'Chamou sua atenção', 'Chamou atenção'],
  ['a call', 'net.brevantis.call', { action: 'start' }, 'Chamada de voz', 'Chamada de voz'],
  ['a video call', 'net.brevantis.call', { video: true }, 'Chamada de vídeo', 'Chamada de vídeo'],
])('shows %s', (_name, type, content, theirs, mine) => {
  expect([preview(event(content, type)), preview(event(content, type, ME))]).toEqual([theirs, mine]);
});

describe('the last message', () => {
  it('is none of the events that only go with messages', () => {
    const call = event({ action: 'decline' }, 'net.brevantis.call');
    expect(preview(said('oi'), call, event({}, 'm.reaction'), event({}, 'm.room.member'))).toBe('oi');
    expect(preview(call)).toBeUndefined();
  });

  it.each(['m.room.message', 'm.room.encrypted'])('may have been deleted (%s)', (type) => {
    const last = event({}, type);
    last.makeRedacted(said('') as never, {} as never);
    expect(preview(last)).toBe('mensagem apagada');
  });

  it('reads as its author edited it last', () => {
    const first = said('um');
    const last = said('dois');
    // The walk starts at the newest event: 'zero' is noted for `first`, 'três' for `last`, and
    // `last` is the first message reached that is no edit.
    expect(preview(first, last, edit(last, 'três'), edit(first, 'zero'))).toBe('três');
    // Of two edits the newer is met first and kept.
    expect(preview(last, edit(last, 'três'), edit(last, 'quatro'))).toBe('quatro');
    // Edits are keyed by sender as well as target, so this one matches nothing.
    expect(preview(last, edit(last, 'falso', '@zed:srv'))).toBe('dois');
  });
});
