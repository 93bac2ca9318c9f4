import {
  type CSSProperties,
  memo,
  type ReactElement,
  type RefObject,
  startTransition,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type * as native from './Timeline';

/** The newest rows are always drawn, the others when the reader comes as near as this many heights of the list. */
const NEWEST = 20;
const NEAR = '400% 0px';
const OLDEST_NEAR = '40% 0px';
/** The height of a row that was never drawn. */
const GUESS = 60;
/** Whoever is no further from the foot than this stays there when something new comes. */
const AT_FOOT = 40;

type Watch = (row: Element, place: (height?: number) => void) => () => void;

/**
 * The browser itself holds the place of the reader: a reversed column is laid out from its foot, so that nothing moves
 * when rows come or grow further up, and scroll anchoring makes up for what changes further down.
 */
export const Timeline: typeof native.Timeline = (props) => {
  const { label, items, draw, above, below, onOldest, follow, fromTop } = props;
  const list = useRef<HTMLDivElement>(null);
  const top = useRef<HTMLDivElement>(null);
  const watch = useRef<Watch>(null);
  const stage = useStage();

  useLayoutEffect(() => {
    const places = new WeakMap<Element, (height?: number) => void>();
    const observer = new IntersectionObserver(
      (rows) => {
        for (const { target, isIntersecting, boundingClientRect } of rows) {
          places.get(target)?.(isIntersecting ? undefined : boundingClientRect.height);
        }
      },
      { root: list.current, rootMargin: NEAR },
    );
    watch.current = (row, place) => {
      places.set(row, place);
      observer.observe(row);
      return () => observer.unobserve(row);
    };
    return () => observer.disconnect();
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: after older items have come there may still be room
  useEffect(() => {
    if (!onOldest || stage === 'first') return;
    // A busy page hears of several moments at once, and the last of them holds.
    const observer = new IntersectionObserver((moments) => moments.at(-1)?.isIntersecting && onOldest(), {
      root: list.current,
      rootMargin: OLDEST_NEAR,
    });
    observer.observe(top.current!);
    return () => observer.disconnect();
  }, [onOldest, items, stage]);

  useEffect(() => (CSS.supports('overflow-anchor', 'auto') ? undefined : holdPlace(list.current!)), []);

  const newest = items.at(-1)?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is about the moment when a new item has come
  useLayoutEffect(() => {
    if (list.current!.scrollTop > -AT_FOOT) list.current!.scrollTop = 0;
  }, [newest]);

  useEffect(() => {
    if (follow) list.current!.scrollTop = 0;
  }, [follow]);

  const shown = stage === 'first' ? items.slice(-NEWEST) : items;

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by keyboard
    <section ref={list} aria-label={label} tabIndex={0} style={LIST}>
      <div style={fromTop ? FROM_TOP : ROWS}>
        <div ref={top} style={ABOVE}>
          {above}
        </div>
        {shown.map((item, index) => (
          <Row
            key={item.id}
            item={item}
            draw={draw as never}
            watch={watch}
            isNewest={index >= shown.length - NEWEST}
            isNear={stage === 'open'}
            isOldest={index === 0}
          />
        ))}
        {below}
      </div>
    </section>
  );
};

/** Scroll anchoring for Safari, which has none: what comes below the row in the middle is scrolled past. */
function holdPlace(list: HTMLElement): () => void {
  const rows = list.firstElementChild!;
  let row: Element | undefined;
  let below = 0;
  const belowNow = () => (row ? Math.round(rows.getBoundingClientRect().bottom - row.getBoundingClientRect().top) : 0);
  /** Also before another row is chosen: a scroll event can come between a new message and the observer. */
  const hold = () => {
    const more = row?.isConnected && list.scrollTop <= -AT_FOOT ? belowNow() - below : 0;
    // Even an unchanged position would stop the swing of a finger's scrolling.
    if (more) list.scrollTop -= more;
    const { left, top, width, height } = list.getBoundingClientRect();
    const inMiddle = document.elementsFromPoint(left + width / 2, top + height / 2);
    row = inMiddle.find(({ parentElement }) => parentElement === rows) ?? row;
    below = belowNow();
  };
  const resized = new ResizeObserver(hold);
  resized.observe(rows);
  list.addEventListener('scroll', hold, { passive: true });
  return () => resized.disconnect();
}

/** The first rows show before the others take their places; whatever comes later comes near the reader. */
function useStage(): 'first' | 'others' | 'open' {
  const [stage, setStage] = useState<'first' | 'others' | 'open'>('first');
  useEffect(() => {
    if (stage !== 'open') startTransition(() => setStage(stage === 'first' ? 'others' : 'open'));
  }, [stage]);
  return stage;
}

interface RowProps {
  item: unknown;
  draw(item: unknown): ReactElement;
  watch: RefObject<Watch | null>;
  isNewest: boolean;
  /** These two tell of the moment when the row comes into the list. */
  isNear: boolean;
  isOldest: boolean;
}

/** A row far from the reader is only a gap of its height. */
const Row = memo(
  function Row({ item, draw, watch, isNewest, isNear, isOldest }: RowProps) {
    const node = useRef<HTMLDivElement>(null);
    const [far, setFar] = useState(isNear || isNewest ? undefined : GUESS);
    const gap = isNewest ? undefined : far;
    const [edge] = useState(isOldest && ABOVE);
    useEffect(() => watch.current!(node.current!, setFar), [watch]);
    return (
      <div ref={node} style={{ ...ROW, height: gap, ...edge }}>
        {gap === undefined && draw(item)}
      </div>
    );
  },
  (before, now) => before.item === now.item && before.draw === now.draw && before.isNewest === now.isNewest,
);

const LIST: CSSProperties = {
  flex: 1,
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column-reverse',
  overflowY: 'auto',
  overscrollBehavior: 'contain',
};
const ROWS: CSSProperties = { flexShrink: 0 };
/** Letters with towers of accents would cover what others wrote above them. The margin is for shadows and focus rings. */
const ROW: CSSProperties = { overflow: 'clip', overflowClipMargin: 8 };
/**
 * The reader's place is held by what stands below. When older items come, they stand between, and the one that was the
 * oldest may look different.
 */
const ABOVE: CSSProperties = { overflowAnchor: 'none' };
const FROM_TOP: CSSProperties = { flexShrink: 0, marginBottom: 'auto' };
