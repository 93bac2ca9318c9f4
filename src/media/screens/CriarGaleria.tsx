/*
 * Lays the device's recent media out in a grid and hands what the user chose to the parent. The
 * items come page by page from useGaleria, are filtered for the mode and drawn as memoised cells,
 * whose taps change one piece of state that holds the last tapped item and the multiple selection.
 * From it follow the large preview, the marks on the cells and whether the user can go on. Posts
 * get a camera cell and a preview, if the window has room. When access is denied, a notice offers
 * the system's picker, whose result takes the same way to the parent.
 */
import { memo, useCallback, useMemo, useState } from 'react';
import { ActivityIndicator, FlatList, Platform, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { MediaPreview } from '../../platform/photos/MediaPreview';
import {
  alternaSelecao,
  duracaoTexto,
  filtraGaleria,
  limiteSelecao,
  ordemNaSelecao,
  tituloDoModo,
} from '../../social/createModes';
import { Icon } from '../../ui/Icon';
import { pressedState } from '../../ui/pressed';
import { useAction } from '../../ui/useAction';
import { type ItemGaleria, itemParaMidia, type MidiaEscolhida, type ModoGaleria } from '../galleryItems';
import { escolherDoAparelho } from '../services/pickMedia';
import { useGaleria } from '../services/useGaleria';
import {
  ACCENT,
  Darkroom,
  FAINT,
  GROUND,
  Notice,
  PALE,
  Pill,
  Redondo,
  Spinner,
  Title,
  Trouble,
  Words,
} from './Darkroom';

interface Props {
  modo: ModoGaleria;
  onFechar(): void;
  onCamera(): void;
  /** Gets at least one, in the order of choosing. Until it resolves, the gallery shows that it is busy. */
  onAvancar(list: MidiaEscolhida[]): Promise<unknown>;
}

/**
 * Between the columns and below each row; the cell size and the list's row offsets both count on
 * it.
 */
const GAP = 2;
/**
 * The column grows no wider than this and stays centred in a broader window.
 */
const WIDEST = 560;
/** What the headings and the modes below take of the window's height. */
const AROUND = 190;
/**
 * With less room than this the preview is left out and the grid gets the space.
 */
const SMALLEST_PREVIEW = 100;
/**
 * Stands in the list among the items as a plain string. It serves as its own key, and comparing
 * with it tells the camera's cell from a photo.
 */
const CAMERA = 'camera';

/** The device's recent photos and videos, to choose from. */
export function CriarGaleria(props: Props) {
  // The key mounts a new gallery for each mode, so no choice made in one mode carries over to
  // another with a different filter and limit.
  return (
    <Darkroom>
      <Gallery key={props.modo} {...props} />
    </Darkroom>
  );
}

function Gallery({ modo, onFechar, onCamera, onAvancar }: Props) {
  // `falhou` is apart from `estado`, so a page that fails to load leaves the items already there
  // on the screen, with a button to retry below them.
  const { estado, itens, carregandoMais, falhou, carregaMais, pedirPermissao } = useGaleria(modo);
  /** `several` is the selection while more than one may be chosen. */
  const [{ tapped, several }, setChoice] = useState<{ tapped?: string; several?: string[] }>({});
  const { busy, run } = useAction();
  const window = useWindowDimensions();
  // A first guess from the window, so that the first render has cells of about the right size;
  // onLayout then puts in the measured width.
  const [width, setWidth] = useState(Math.min(window.width, WIDEST));

  const isPost = modo === 'post';
  const limit = limiteSelecao(modo);
  // Keeps the same array between renders, on which the memo of `cells` and so the list's data
  // depend.
  const items = useMemo(() => filtraGaleria(itens, modo), [itens, modo]);
  // The camera takes index 0, so in a post the first item has index 1, and its index is also its
  // place counted from 1. Other modes have to add 1.
  const cells = useMemo(() => (isPost ? ([CAMERA, ...items] as const) : items), [isPost, items]);
  // A tapped item that is no longer in the list counts as not tapped. A post then falls back to
  // its newest loaded list's first item, so it can go on without a tap; other modes have no
  // current item until one is tapped.
  const current = items.find(({ id }) => id === tapped) ?? (isPost ? items[0] : undefined);
  const alone = current ? [current.id] : [];
  // An empty `several` still wins over `alone`: with everything unselected, the button to go on is
  // disabled rather than sending the previewed item.
  const selection = several ?? alone;

  // Reads the old choice from the updater and not from the render, so the function stays the same
  // until the limit changes and the memoised cells are not all drawn again. While `several` is
  // undefined it stays so, and a tap only moves the current item; an empty array is truthy and
  // does take the new id.
  const tap = useCallback(
    (id: string) =>
      setChoice(({ several }) => ({ tapped: id, several: several && alternaSelecao(several, id, true, limit) })),
    [limit],
  );
  // Switching on starts from the current item, already selected if there is one. Switching off
  // drops the others and keeps the last tapped item as the single choice.
  const alterna = () => setChoice({ tapped, several: several ? undefined : alone });
  // Both ways out, the grid and the system's picker, pass through this one action, which makes the
  // header's button busy.
  const handOn = (chosen: MidiaEscolhida[]) => run(() => onAvancar(chosen));
  // Goes by the selection and not by the grid, which keeps the order of choosing: ['b', 'a'] hands
  // on b first, even if a stands before it. An id without an item yields nothing, and with none
  // left the parent is not called.
  const avancar = () => {
    const chosen = selection.flatMap((id) => items.filter((item) => item.id === id));
    if (chosen.length) handOn(chosen.map(itemParaMidia));
  };

  const columns = isPost ? 4 : 3;
  // Four columns on a width of 390 have three gaps, so (390 - 6) / 4 gives 96. Rounding down keeps
  // a row from becoming wider than the list.
  const side = Math.floor((width - GAP * (columns - 1)) / columns);
  // Leaves the grid at least one row.
  const preview = Math.min(width, window.height * 0.48, window.height - AROUND - side);
  // At 390 by 844 the preview is min(390, 405.12, 558), so 390. In a low window of 360 with a
  // column of 560, cells are 138 wide and only 32 is left, so there is none.
  const hasPreview = isPost && preview >= SMALLEST_PREVIEW;
  return (
    <View style={s.column} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <View style={s.header}>
        <Redondo n="x" label="Fechar" onPress={onFechar} />
        <Title style={s.title}>{tituloDoModo(modo)}</Title>
        <Pressable
          role="button"
          aria-label="Avançar"
          aria-busy={busy}
          disabled={busy || !selection.length}
          onPress={avancar}
          style={[s.next, !busy && !selection.length && s.dim]}
        >
          {busy ? <ActivityIndicator aria-hidden color={ACCENT} /> : <Words style={s.nextText}>Avançar</Words>}
        </Pressable>
      </View>
      {estado === 'negado' ? (
        <NoAccess modo={modo} onAllow={pedirPermissao} onAvancar={handOn} />
      ) : (
        <>
          {hasPreview && <Preview item={current} side={preview} loading={estado === 'carregando'} />}
          <View style={s.heading}>
            <Title aria-level={2} aria-label={isPost ? 'Recentes' : 'Vídeos recentes'}>
              {isPost ? 'Recentes' : 'Vídeos'}
            </Title>
            <Icon n="chevR" s={16} />
            <View style={s.whole} />
            {limit > 1 && (
              <Pill
                text={several ? 'Cancelar' : 'Selecionar'}
                label={several ? 'Cancelar seleção múltipla' : 'Selecionar várias'}
                onPress={alterna}
                style={s.toggle}
              />
            )}
          </View>
          {!hasPreview && estado === 'carregando' && <Spinner />}
          <FlatList<ItemGaleria | typeof CAMERA>
            data={cells}
            numColumns={columns}
            columnWrapperStyle={s.row}
            keyExtractor={(item) => (item === CAMERA ? item : item.id)}
            // With `numColumns`, the index counts rows.
            getItemLayout={(_, index) => ({ index, length: side + GAP, offset: (side + GAP) * index })}
            initialNumToRender={5}
            maxToRenderPerBatch={3}
            windowSize={5}
            removeClippedSubviews={Platform.OS === 'android'}
            // After a failure only the button retries: the list would ask for that page over and over.
            onEndReached={falhou ? undefined : carregaMais}
            onEndReachedThreshold={0.6}
            ListEmptyComponent={
              estado === 'ok' && !falhou && !carregandoMais ? (
                <Words style={s.empty}>Nenhum vídeo por aqui ainda.</Words>
              ) : undefined
            }
            ListFooterComponent={
              <>
                {carregandoMais && <Spinner />}
                {falhou && (
                  <View style={s.failed}>
                    <Trouble text="Não deu para carregar a galeria." />
                    <Pill text="Tentar de novo" onPress={carregaMais} />
                  </View>
                )}
              </>
            }
            renderItem={({ item, index }) =>
              item === CAMERA ? (
                <Pressable
                  role="button"
                  aria-label="Abrir a câmera"
                  onPress={onCamera}
                  style={[s.cell, { width: side, height: side }]}
                >
                  <Icon n="camera" s={28} />
                </Pressable>
              ) : (
                <Miniatura
                  item={item}
                  place={isPost ? index : index + 1}
                  side={side}
                  isCurrent={item === current}
                  order={several && ordemNaSelecao(several, item.id)}
                  onTap={tap}
                />
              )
            }
          />
        </>
      )}
    </View>
  );
}

/**
 * Has an action of its own, so that a picker that fails shows its error inside the notice.
 */
function NoAccess({ modo, onAllow, onAvancar }: Pick<Props, 'modo' | 'onAvancar'> & { onAllow(): void }) {
  const { error, run } = useAction();
  const doAparelho = () =>
    run(async () => {
      // Works without access to the gallery, so the user can go on even after refusing it.
      const chosen = await escolherDoAparelho(modo);
      // An empty result hands nothing on, since the parent counts on at least one item.
      if (chosen.length) await onAvancar(chosen);
    }, 'Não foi possível abrir o seletor.');
  const kind = modo === 'post' ? 'fotos e vídeos' : 'gravações';
  return (
    <Notice
      icon="image"
      title="Permita o acesso às suas fotos"
      text={`Para mostrar suas ${kind} recentes aqui, o Vorla precisa de acesso à galeria. Você também pode escolher do aparelho sem dar acesso.`}
    >
      <Pill text="Permitir acesso" fill="#fff" onPress={onAllow} />
      <Pill text="Escolher do aparelho" onPress={doAparelho} />
      <Trouble text={error} />
    </Notice>
  );
}

/**
 * Keeps the same square with and without an item, so the grid below does not jump when the first
 * page arrives.
 */
function Preview({ item, side, loading }: { item?: ItemGaleria; side: number; loading: boolean }) {
  const square = [s.cell, s.preview, { width: side, height: side }];
  // After loading, an icon takes the spinner's place, as for a gallery without items.
  if (!item) return <View style={square}>{loading ? <Spinner /> : <Icon n="image" s={48} c={PALE} />}</View>;
  // `accessible` makes the picture and the play sign one element, which screen readers announce by
  // its label.
  return (
    <View accessible role="img" aria-label={item.video ? 'Prévia do vídeo' : 'Prévia da foto'} style={square}>
      <MediaPreview uri={item.uri} video={item.video} />
      {item.video && (
        <View style={s.play}>
          <Icon n="play" s={28} fill="#fff" />
        </View>
      )}
    </View>
  );
}

interface CellProps {
  item: ItemGaleria;
  /** In the grid, from 1. */
  place: number;
  side: number;
  isCurrent: boolean;
  /** Its number in the selection, 0 outside of it; absent while only one is chosen. */
  order?: number;
  /**
   * Gets the id, so one function can serve all cells; a closure for each cell would defeat the
   * memo.
   */
  onTap(id: string): void;
}

/**
 * Drawn again only when a prop changes. A tap therefore touches just the cells whose mark or
 * number differs, and not the whole grid.
 */
const Miniatura = memo(({ item, place, side, isCurrent, order, onTap }: CellProps) => {
  const length = duracaoTexto(item.duracao);
  // The parts that do not apply vanish along with their commas: a photo without a length, in place
  // 5 and chosen second, reads "Foto 5, selecionada 2".
  const label = `${item.video ? 'Vídeo' : 'Foto'} ${length && `${length}, `}${place}${order ? `, selecionada ${order}` : ''}`;
  // In a multiple selection `order` decides about the veil, and 0 leaves it off even for the
  // current item; `isCurrent` counts only when `order` is undefined. The circle shows for 0 as
  // well, empty, as a sign that the cell can be chosen.
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...pressedState(!!order || isCurrent)}
      onPress={() => onTap(item.id)}
      style={[s.cell, { width: side, height: side }]}
    >
      <MediaPreview uri={item.uri} video={item.video} />
      {!!(order ?? isCurrent) && <View style={s.veil} />}
      {!!length && <Words style={s.length}>{length}</Words>}
      {order !== undefined && (
        <View style={[s.circle, order > 0 && s.filled]}>{order > 0 && <Words style={s.order}>{order}</Words>}</View>
      )}
    </Pressable>
  );
});

const CENTRED = { alignItems: 'center', justifyContent: 'center' } as const;

/**
 * The `row` margin is the GAP that getItemLayout adds to each row's height; if only one of them
 * changes, the list places its rows wrongly while scrolling. The `circle` has minimum sizes, so it
 * can widen for a longer number.
 */
const s = StyleSheet.create({
  whole: { flex: 1 },
  column: { flex: 1, alignSelf: 'center', width: '100%', maxWidth: WIDEST },
  header: { flexDirection: 'row', alignItems: 'center', padding: 8 },
  title: { flex: 1, marginLeft: 40, textAlign: 'center' },
  next: { ...CENTRED, minWidth: 84, minHeight: 44, borderRadius: 22 },
  nextText: { fontSize: 16, fontWeight: '700', color: ACCENT },
  dim: { opacity: 0.4 },
  preview: { alignSelf: 'center' },
  play: { ...CENTRED, width: 60, height: 60, borderRadius: 30, backgroundColor: 'rgba(0,0,0,.55)' },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 4, minHeight: 52, paddingHorizontal: 16 },
  toggle: { minHeight: 36, paddingHorizontal: 14 },
  row: { gap: GAP, marginBottom: GAP },
  cell: { ...CENTRED, backgroundColor: FAINT, overflow: 'hidden' },
  veil: { position: 'absolute', inset: 0, backgroundColor: 'rgba(255,255,255,.35)' },
  length: {
    position: 'absolute',
    right: 4,
    bottom: 4,
    paddingHorizontal: 4,
    borderRadius: 4,
    backgroundColor: 'rgba(0,0,0,.6)',
    fontSize: 12,
    fontWeight: '700',
  },
  circle: {
    ...CENTRED,
    position: 'absolute',
    top: 6,
    right: 6,
    minWidth: 24,
    minHeight: 24,
    borderWidth: 1.5,
    borderColor: '#fff',
    borderRadius: 12,
    backgroundColor: 'rgba(0,0,0,.25)',
  },
  filled: { backgroundColor: ACCENT },
  order: { fontSize: 12, fontWeight: '700', color: GROUND },
  failed: { alignItems: 'center', gap: 12, padding: 24 },
  empty: { padding: 40, color: PALE, textAlign: 'center' },
});
