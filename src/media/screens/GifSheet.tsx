/*
 * Searches GIFs as the user types and hands the tapped one to the caller. The trimmed query goes
 * to `useGifSearch`, whose items are split into two columns of tiles; without a query they stand
 * under the heading "EM ALTA". Loading, failure and an empty result each have their own display
 * around the list. The query is state of the sheet's component, not of its content, so it outlives
 * a closing.
 */
import { useState } from 'react';
import { Image, Pressable, ScrollView, Text, View } from 'react-native';
import type { GifItem } from '../../api/gifs';
import type { ProductApi } from '../../api/ProductApi';
import { Botao } from '../../ui/Botao';
import { EmptyList } from '../../ui/EmptyList';
import { Failed } from '../../ui/Failed';
import { Label } from '../../ui/Label';
import { SearchField } from '../../ui/SearchField';
import { Sheet } from '../../ui/Sheet';
import { styles, useStyles } from '../../ui/theme';
import { Waiting } from '../../ui/Waiting';
import { gifColumns, gifSize } from '../gifs';
import { useGifSearch } from '../services/useGifSearch';

interface Props {
  api: ProductApi;
  open: boolean;
  onClose(): void;
  onPick(item: GifItem): void;
}

/** Searches GIFs. What was typed and found stays while the sheet is closed. */
export function GifSheet({ api, open, onClose, onPick }: Props) {
  const s = useStyles(makeStyles);
  const [query, setQuery] = useState('');
  // Blanks alone count as no search, and "gato " searches for the same as "gato". The field itself
  // keeps the text as typed.
  const words = query.trim();
  const { items, foundBy, loading, error, retry, loadMore } = useGifSearch(api, words, open);

  const tile = (item: GifItem, place: number) => {
    // A GIF of unknown size gets a square tile. The ratio reserves the height before the picture
    // loads: 200 by 100 gives 2, a tile half as high as it is wide.
    const { w, h } = gifSize(item) ?? { w: 1, h: 1 };
    const pick = () => {
      // The pick must come before the closing: `MediaSheets` takes a GIF only while its `gifs`
      // cell is true, and `onClose` sets that to false.
      onPick(item);
      onClose();
    };
    // The place is part of the key, so that a GIF that is found twice does not give two tiles of a
    // column the same key.
    return (
      <Pressable
        key={`${place} ${item.id}`}
        role="button"
        aria-label={`GIF: ${item.title || 'sem título'}`}
        onPress={pick}
        style={s.tile}
      >
        <Preview uri={item.preview} aspectRatio={w / h} />
      </Pressable>
    );
  };
  const [left, right] = gifColumns(items);

  // The list is keyed by `foundBy`, so when that changes it is mounted anew and starts at the top.
  // The text for no results waits until nothing is loading and no error stands, or it would show
  // before the answer is in.
  return (
    <Sheet open={open} onClose={onClose} label="GIFs" height="86%">
      <View style={s.head}>
        <SearchField value={query} onChange={setQuery} placeholder="Buscar GIFs" clear="Limpar a busca" autoFocus />
        {!words && !error && <Label>EM ALTA</Label>}
      </View>
      {!!error && <Failed text={error} onRetry={retry} />}
      <ScrollView key={foundBy} contentContainerStyle={s.found} keyboardShouldPersistTaps="handled">
        <View style={s.columns}>
          <View style={s.column}>{left.map(tile)}</View>
          <View style={s.column}>{right.map(tile)}</View>
        </View>
        {!loading && !error && !items.length && <EmptyList text="Nenhum GIF para essa busca." />}
        {loading ? <Waiting /> : loadMore && <Botao label="Ver mais" onPress={loadMore} />}
      </ScrollView>
      <Text style={[s.small, s.foot]}>Powered by GIPHY</Text>
    </Sheet>
  );
}

/**
 * Counts the first load too, so a failing file is asked for again twice.
 */
const TRIES = 3;

/** Loads anew when its file fails, since an empty tile tells nobody what it is. */
function Preview({ uri, aspectRatio }: { uri: string; aspectRatio: number }) {
  const [failures, setFailures] = useState(0);
  // The count is the image's key, so each step mounts a new image that loads again. It goes 0, 1,
  // 2 and stays there: after the third failure the state no longer changes, and the loading ends
  // instead of going round forever.
  const retry = () => setFailures((before) => Math.min(before + 1, TRIES - 1));
  return <Image key={failures} source={{ uri }} onError={retry} style={{ width: '100%', aspectRatio }} />;
}

const makeStyles = styles((t) => ({
  head: { gap: 12, paddingHorizontal: 16, paddingTop: 4, paddingBottom: 8 },
  small: { fontFamily: t.font, fontSize: 11.5, fontWeight: '700', letterSpacing: 0.6, color: t.mf },
  found: { gap: 12, paddingHorizontal: 16, paddingVertical: 4 },
  columns: { flexDirection: 'row', gap: 8 },
  column: { flex: 1, gap: 8 },
  tile: { borderRadius: t.radiusSm, backgroundColor: t.sec, overflow: 'hidden' },
  foot: { paddingTop: 10, textAlign: 'center' },
}));
