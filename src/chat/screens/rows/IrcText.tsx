/*
 * Writes a message and what belongs to it as pieces of one text: the words or file link, an edited
 * mark, a button for each thread, the reactions and a failure note. The pieces return text or
 * fragments instead of views, so that they flow on in the caller's line.
 */
import { Text } from 'react-native';
import { ignore } from '../../../base/ignore';
import { preview } from '../../../base/strings';
import { captionOf, mediaName } from '../../../media/fileNames';
import { openMedia } from '../../../media/services/openMedia';
import { plainText } from '../../../ui/longText';
import { styles, useStyles } from '../../../ui/theme';
import { mediaText } from '../../mediaText';
import type { RowProps } from '../../rowContext';

/**
 * A message of the compact look, with its state, threads and reactions as plain text. It is rendered inside a `Text`,
 * whose style it inherits.
 */
export function IrcText({ c, row: { line: l, threads } }: RowProps) {
  const s = useStyles(makeStyles);
  // Two keys with counts 3 and 1 become one string of key and count pairs with a space between,
  // which is then shortened. Without reactions it is empty and its brackets are left out.
  const reactions = preview((l.reactions ?? []).map(({ key, count }) => `${key}${count}`).join(' '));
  return (
    <>
      <Said c={c} l={l} />
      {l.edited && !l.removed && <Text style={s.quiet}> (editada)</Text>}
      {threads.map(({ id, n }) => (
        <Text key={id} role="button" style={s.thread} onPress={() => c.openThread(id)}>
          {` [fio: ${n}]`}
        </Text>
      ))}
      {!!reactions && <Text style={s.quiet}>{` [${reactions}]`}</Text>}
      {l.failed && ' · não enviada'}
    </>
  );
}

function Said({ c, l }: { c: RowProps['c']; l: RowProps['row']['line'] }) {
  const s = useStyles(makeStyles);
  const { media } = l;
  const file = mediaText(l);
  // Checked before the media, so that a removed file shows no link or caption.
  if (l.removed) return 'mensagem apagada';
  if (!file || !media) return plainText(l.body);
  const caption = captionOf(l);
  // Images open in the conversation's own viewer. Other files are fetched and opened, and the
  // result goes to `ignore`, as this text has no place to show progress or failure.
  const open = () => (l.kind === 'image' ? c.openImage(l) : ignore(openMedia(c.app.session, media, mediaName(l))));
  return (
    <>
      {file.lead}
      <Text role="link" style={s.link} onPress={open}>
        {file.link}
      </Text>
      {file.tail}
      {!!caption && (
        <Text style={s.caption}>
          {`\n`}
          {plainText(caption)}
        </Text>
      )}
    </>
  );
}

/**
 * The caption sets the normal colour again, because the inline look mutes a file's whole line and
 * nested text would inherit that.
 */
const makeStyles = styles((t) => ({
  quiet: { color: t.mf },
  caption: { color: t.fg },
  thread: { color: t.prt },
  link: { textDecorationLine: 'underline', color: t.prt },
}));
