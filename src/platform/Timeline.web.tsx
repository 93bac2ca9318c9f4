import {
  type CSSProperties,
  memo,
  type ReactElement,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type * as native from './Timeline';

/** Rows that are drawn at once; the others follow when the reader comes as near as this many heights of the list. */
const FIRST = 20;
const NEAR = '400% 0px';
const OLDEST_NEAR = '40% 0px';
/** The height of a row that was never drawn. */
const GUESS = 60;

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
    if (!onOldest) return;
    const observer = new IntersectionObserver(([end]) => end?.isIntersecting && onOldest(), {
      root: list.current,
      rootMargin: OLDEST_NEAR,
    });
    observer.observe(top.current!);
    return () => observer.disconnect();
  }, [onOldest, items]);

  useEffect(() => {
    if (follow) list.current!.scrollTop = 0;
  }, [follow]);

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by keyboard
    <section ref={list} aria-label={label} tabIndex={0} style={LIST}>
      <div style={fromTop ? FROM_TOP : ROWS}>
        <div ref={top} style={ABOVE}>
          {above}
        </div>
        {items.map((item, index) => (
          <Row
            key={item.id}
            item={item}
            draw={draw as never}
            watch={watch}
            isFirst={index >= items.length - FIRST}
            isOldest={index === 0}
          />
        ))}
        {below}
      </div>
    </section>
  );
};

interface RowProps {
  item: unknown;
  draw(item: unknown): ReactElement;
  watch: RefObject<Watch | null>;
  isFirst: boolean;
  isOldest: boolean;
}

/** A row far from the reader is only a gap of its height. Rows that come later come near the reader. */
const Row = memo(
  function Row({ item, draw, watch, isFirst, isOldest }: RowProps) {
    const node = useRef<HTMLDivElement>(null);
    const [gap, setGap] = useState(isFirst || watch.current ? undefined : GUESS);
    const [edge] = useState(isOldest && ABOVE);
    useEffect(() => watch.current!(node.current!, setGap), [watch]);
    return (
      <div ref={node} style={{ height: gap, ...edge }}>
        {gap === undefined && draw(item)}
      </div>
    );
  },
  (before, now) => before.item === now.item && before.draw === now.draw,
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
 * The reader's place is held by what stands below. When older items come, they stand between, and the one that was the
 * oldest may look different.
 */
const ABOVE: CSSProperties = { overflowAnchor: 'none' };
const FROM_TOP: CSSProperties = { flexShrink: 0, marginBottom: 'auto' };
