import { Text } from 'react-native';
import { mediaName } from '../../../media/fileNames';
import { downloadMedia } from '../../../media/services/openMedia';
import { type LinkPart, splitLinks, stripFormat } from '../../../text/format';
import { Link } from '../../../ui/Link';
import { styles, useStyles } from '../../../ui/theme';
import { mediaText } from '../../mediaText';
import type { RowProps } from '../../rowContext';

/**
 * A message of the compact look, with its state, threads and reactions as plain text. It is rendered inside a `Text`,
 * whose style it inherits.
 */
export function IrcText({ c, row: { line: l, threads } }: RowProps) {
  const s = useStyles(makeStyles);
  const reactions = l.reactions?.map(({ key, count }) => `${key}${count}`).join(' ');
  return (
    <>
      <Said c={c} l={l} />
      {l.edited && !l.removed && <Text style={s.quiet}> (editada)</Text>}
      {threads.map(({ id, n }) => (
        <Text key={id} role="button" style={s.thread} onPress={() => c.openThread(id)}>
          {` [fio: ${n}]`}
        </Text>
      ))}
      {reactions && <Text style={s.quiet}>{` [${reactions}]`}</Text>}
      {l.failed && ' · não enviada'}
    </>
  );
}

function Said({ c, l }: { c: RowProps['c']; l: RowProps['row']['line'] }) {
  const s = useStyles(makeStyles);
  const { media } = l;
  const file = mediaText(l);
  if (l.removed) return 'mensagem apagada';
  if (!file || !media) {
    // biome-ignore lint/suspicious/noArrayIndexKey: a message's parts stay in their places
    return splitLinks(stripFormat(l.body)).map((part, place) => <Piece key={place} {...part} />);
  }
  const open = () => (l.kind === 'image' ? c.openImage(l) : downloadMedia(c.app.session, media, mediaName(l)));
  return (
    <>
      {file.lead}
      <Text role="link" style={s.link} onPress={open}>
        {file.link}
      </Text>
      {file.tail}
    </>
  );
}

const Piece = ({ text, url }: LinkPart) => (url ? <Link url={url}>{text}</Link> : text);

const makeStyles = styles((t) => ({
  quiet: { color: t.mf },
  thread: { color: t.prt },
  link: { textDecorationLine: 'underline', color: t.prt },
}));
