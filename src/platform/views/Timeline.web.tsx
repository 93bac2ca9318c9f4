import {
  type CSSProperties,
  memo,
  type ReactElement,
  type RefObject,
  startTransition,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { fillingScreens } from '../../base/strings';
import type * as native from './Timeline';

/**
 * Virtualized: the newest rows always render, up to so many, and the others only within this margin, in heights of the
 * list.
 */
const NEWEST = 20;
const NEAR = '400% 0px';
const OLDEST_NEAR = '40% 0px';
/** A higher row may fill the screen, and is then the only scroll anchor. */
const SHORT = 300;
/** The estimated height of a row that has not rendered yet. */
const guess = (text: string) => Math.max(60, text.length / 4);
/** Within this many pixels of the bottom, the list sticks to it when a new item arrives. */
const AT_FOOT = 40;
/** A row that the upper edge cuts is in view when this much of it shows, enough to read a line. */
const IN_VIEW = 30;
const INPUTS = ['pointerdown', 'wheel', 'keydown'];

type Watch = (row: Element, id: string, place: (height?: number) => void) => () => void;

/**
 * The browser itself holds the scroll position: `column-reverse` is laid out from the bottom, so that rows which load
 * or grow further up shift nothing, and scroll anchoring makes up for changes further down.
 */
export const Timeline: typeof native.Timeline = (props) => {
  const { label, items, draw, textOf, above, below, onOldest, follow, goal, inView, fromTop } = props;
  const list = useRef<HTMLDivElement>(null);
  const top = useRef<HTMLDivElement>(null);
  const watch = useRef<Watch>(null);
  const rows = useRef(new Map<string, Element>());
  const stage = useStage();
  const leave = useEffectEvent(() => {
    if (!inView) return;
    const { top, bottom } = list.current!.getBoundingClientRect();
    inView.current = items.filter(({ id }) => {
      const row = rows.current.get(id)?.getBoundingClientRect();
      return row && row.bottom > top + IN_VIEW && row.top < bottom;
    });
  });

  useLayoutEffect(() => {
    const places = new WeakMap<Element, (height?: number) => void>();
    const observer = new IntersectionObserver(
      (moves) => {
        for (const { target, isIntersecting, boundingClientRect } of moves) {
          places.get(target)?.(isIntersecting ? undefined : boundingClientRect.height);
        }
      },
      { root: list.current, rootMargin: NEAR },
    );
    watch.current = (row, id, place) => {
      places.set(row, place);
      rows.current.set(id, row);
      observer.observe(row);
      return () => {
        rows.current.delete(id);
        observer.unobserve(row);
      };
    };
    return () => {
      leave();
      observer.disconnect();
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: after each page there may still be room for the next
  useEffect(() => {
    if (!onOldest || stage === 'first') return;
    // On a busy page the observer reports several changes in one batch, and the last of them is current.
    const observer = new IntersectionObserver((moments) => moments.at(-1)?.isIntersecting && onOldest(), {
      root: list.current,
      rootMargin: OLDEST_NEAR,
    });
    observer.observe(top.current!);
    return () => observer.disconnect();
  }, [onOldest, items, stage]);

  useEffect(() => (CSS.supports('overflow-anchor', 'auto') ? undefined : holdPlace(list.current!)), []);

  const newest = items.at(-1)?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when a new item has arrived
  useLayoutEffect(() => {
    if (list.current!.scrollTop > -AT_FOOT) list.current!.scrollTop = 0;
  }, [newest]);

  useEffect(() => {
    if (follow) list.current!.scrollTop = 0;
  }, [follow]);

  // Placeholders take their real height only once they are near, which moves the goal out of view again: so it is held
  // there until the user does anything.
  useEffect(() => {
    const row = goal && stage === 'open' && rows.current.get(goal);
    if (!row) return;
    const resized = new ResizeObserver(() => row.scrollIntoView({ block: 'nearest' }));
    resized.observe(list.current!.firstElementChild!);
    const release = () => resized.disconnect();
    for (const input of INPUTS) addEventListener(input, release, true);
    return () => {
      release();
      for (const input of INPUTS) removeEventListener(input, release, true);
    };
  }, [goal, stage]);

  const atOnce = fillingScreens(items.slice(-NEWEST).reverse().map(textOf), NEWEST);
  const shown = stage === 'first' ? items.slice(-atOnce) : items;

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
            isNewest={index >= shown.length - atOnce}
            isNear={stage === 'open'}
            height={guess(textOf(item))}
            isOldest={item === items[0]}
          />
        ))}
        {below}
      </div>
    </section>
  );
};

/** A polyfill for Safari's missing scroll anchoring: whatever grows below the row in the middle is scrolled past. */
function holdPlace(list: HTMLElement): () => void {
  const rows = list.firstElementChild!;
  let row: Element | undefined;
  let below = 0;
  const belowNow = () => (row ? Math.round(rows.getBoundingClientRect().bottom - row.getBoundingClientRect().top) : 0);
  /** Corrects before it picks a new anchor, since a scroll event can come between a new message and the observer. */
  const hold = () => {
    const more = row?.isConnected && list.scrollTop <= -AT_FOOT ? belowNow() - below : 0;
    // Setting even the same position would stop momentum scrolling.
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

/** Renders the newest rows first, then placeholders for the others. What is added once "open" renders at once. */
function useStage(): 'first' | 'others' | 'open' {
  const [stage, setStage] = useState<'first' | 'others' | 'open'>('first');
  useEffect(() => {
    if (stage !== 'open') startTransition(() => setStage(stage === 'first' ? 'others' : 'open'));
  }, [stage]);
  return stage;
}

interface RowProps {
  item: { id: string };
  draw(item: unknown): ReactElement;
  watch: RefObject<Watch | null>;
  isNewest: boolean;
  /** These are read only when the row mounts. */
  isNear: boolean;
  height: number;
  isOldest: boolean;
}

/** Far from the reader, a row is only a placeholder of its height. */
const Row = memo(
  function Row({ item, draw, watch, isNewest, isNear, height, isOldest }: RowProps) {
    const node = useRef<HTMLDivElement>(null);
    const [far, setFar] = useState(isNear || isNewest ? undefined : height);
    const gap = isNewest ? undefined : far;
    const [edge] = useState(isOldest && height < SHORT && ABOVE);
    useEffect(() => watch.current!(node.current!, item.id, setFar), [watch, item.id]);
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
/**
 * Clips stacks of combining accents, which would cover other messages. The clip margin is for shadows and focus rings,
 * the scroll margin for the lines around a `goal`.
 */
const ROW: CSSProperties = { overflow: 'clip', overflowClipMargin: 8, scrollMarginBlock: 120 };
/**
 * Keeps `above` and a short oldest row from becoming the scroll anchor: older items load between the two, and the row
 * that was the oldest may change its look.
 */
const ABOVE: CSSProperties = { overflowAnchor: 'none' };
const FROM_TOP: CSSProperties = { flexShrink: 0, marginBottom: 'auto' };
