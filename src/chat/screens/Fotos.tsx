/*
 * Shows what was posted in one room as four tabs over a single list of day labels and rows of
 * cells. The session's timeline is sorted into the tabs by galleryOf, cut into rows for the chosen
 * tab by galleryRows, and drawn cell by cell through GalleryCell. Older lines are asked for by
 * scrolling to the end or by the footer's button, and both go through the same action, whose error
 * is shown in the footer. A pressed photo opens in the viewer that is rendered beside the list.
 */
import { useMemo, useState } from 'react';
import { FlatList, type ListRenderItemInfo, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { roomLabel } from '../../text/conversation';
import { Botao } from '../../ui/Botao';
import { Chip, ChipRow } from '../../ui/Chip';
import { EmptyList } from '../../ui/EmptyList';
import { Label } from '../../ui/Label';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useSession } from '../../ui/useSession';
import { type GalleryRow, type GalleryTab, galleryOf, galleryRows } from '../gallery';
import { useRoom } from '../services/useRoom';
import { GalleryCell } from './GalleryCell';
import { useImageViewer } from './ImageViewer';

/**
 * Each key also indexes the gallery, which gives the chip its count. The none text is the first
 * half of a sentence that the empty list completes, for example "Nenhum link nesta conversa." once
 * there is nothing older to load.
 */
const TABS: { key: GalleryTab; label: string; none: string }[] = [
  { key: 'fotos', label: 'Fotos', none: 'Nenhuma foto' },
  { key: 'videos', label: 'Vídeos', none: 'Nenhum vídeo' },
  { key: 'arquivos', label: 'Arquivos', none: 'Nenhum arquivo' },
  { key: 'links', label: 'Links', none: 'Nenhum link' },
];

/** An incomplete row is filled up with empty cells, so that its photos keep their width. */
const PLACES = [1, 2, 3];

/** The photos, videos, files and links of a conversation, as far as it is loaded. */
export default function Fotos({ app, roomId }: { app: AppContext; roomId: string }) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const [tab, setTab] = useState<GalleryTab>('fotos');
  const [viewer, openImage] = useImageViewer(session, roomId);
  const room = useRoom(session, roomId);
  const lines = useSession(session, (of) => of.timeline(roomId));
  const hasMore = useSession(session, (of) => of.canPaginate(roomId));
  // Sorting is kept apart from cutting into rows because the chips need the counts of all four
  // tabs: a change of tab repeats the second step and not this one.
  const gallery = useMemo(() => galleryOf(lines), [lines]);
  // The clock is read when the gallery or the tab changes, not at each render.
  const rows = useMemo(() => galleryRows(gallery, tab, Date.now()), [gallery, tab]);
  const { busy, error, run } = useAction();
  // Reaching the end of the list and pressing the button share this function, and with it one busy
  // flag and one error.
  const older = () => run(() => session.loadOlder(roomId));

  // A row with a day is a heading, any other holds cells. With two photos, slice(2) leaves one
  // place to fill; with three it leaves none. Files and links get no fillers, so that a lone one
  // takes the full width.
  const row = ({ item }: ListRenderItemInfo<GalleryRow>) =>
    'day' in item ? (
      <Label style={s.day}>{item.day}</Label>
    ) : (
      <View style={s.row}>
        {item.shared.map((shared) => (
          <GalleryCell key={shared.line.id} session={session} tab={tab} onPhoto={openImage} {...shared} />
        ))}
        {(tab === 'fotos' || tab === 'videos') &&
          PLACES.slice(item.shared.length).map((free) => <View key={free} style={s.free} />)}
      </View>
    );

  // The list is keyed by the tab, so a change of tab mounts a new one that starts at the top. The
  // lookup of the empty text can't fail, since the tab is set from TABS or is the initial 'fotos',
  // which is in it.
  return (
    <View style={s.screen}>
      <TopBar onBack={nav.back} title={room ? roomLabel(room) : 'Conversa'} sub="fotos, vídeos e arquivos" />
      <ChipRow>
        {TABS.map(({ key, label }) => (
          <Chip key={key} label={`${label} ${gallery[key].length}`} on={key === tab} onPress={() => setTab(key)} />
        ))}
      </ChipRow>
      <FlatList
        key={tab}
        data={rows}
        renderItem={row}
        keyExtractor={({ key }) => key}
        initialNumToRender={12}
        maxToRenderPerBatch={12}
        windowSize={7}
        removeClippedSubviews
        onEndReachedThreshold={0.5}
        onEndReached={() => hasMore && older()}
        contentContainerStyle={s.list}
        ListEmptyComponent={
          <EmptyList
            text={`${TABS.find(({ key }) => key === tab)!.none} ${hasMore ? 'no trecho carregado. Role para buscar mais antigos.' : 'nesta conversa.'}`}
          />
        }
        ListFooterComponent={
          <View style={s.foot}>
            <Outcome error={error} />
            {hasMore && <Botao label="Buscar mais antigos" busy={busy} onPress={older} />}
            {room?.encrypted && (
              <Paragraph>
                Fotos de conversas cifradas ficam guardadas cifradas.
                {room.kind === 'group' && ' Quem sai do grupo deixa de ver as novas.'}
              </Paragraph>
            )}
          </View>
        }
      />
      {viewer}
    </View>
  );
}

/**
 * The free style has the same flex as a tile in GalleryCell, which is what makes an empty place as
 * wide as a photo.
 */
const makeStyles = styles((t) => ({
  screen: { flex: 1, backgroundColor: t.bg },
  list: { gap: 6, padding: 16 },
  day: { marginTop: 10, marginBottom: 4 },
  row: { flexDirection: 'row', gap: 6 },
  free: { flex: 1 },
  foot: { gap: 12, marginTop: 16 },
}));
