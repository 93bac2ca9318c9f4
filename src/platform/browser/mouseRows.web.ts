// Lets a mouse scroll rows that only scroll sideways: by its wheel, and by dragging them.

const scrolls = (overflow: string): boolean => overflow === 'auto' || overflow === 'scroll';

/** The row under the pointer that scrolls sideways, unless something inside it scrolls vertically. */
function rowAt(target: EventTarget | null): Element | undefined {
  for (let at = target instanceof Element ? target : null; at; at = at.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(at);
    if (at.scrollHeight > at.clientHeight && scrolls(overflowY)) return;
    if (at.scrollWidth > at.clientWidth && scrolls(overflowX)) return at;
  }
}

const PAUSE_MS = 200;

let turned: { row?: Element; at: number } = { at: 0 };

/** Tells a wheel from a touchpad, which sends finer steps and can scroll sideways by itself. */
const isWheel = ({ deltaX, shiftKey, ctrlKey, wheelDeltaY = 0 }: WheelEvent & { wheelDeltaY?: number }): boolean =>
  !deltaX && !shiftKey && !ctrlKey && wheelDeltaY % 120 === 0;

function onWheel(event: WheelEvent): void {
  if (!isWheel(event)) return;
  // While it keeps turning, the wheel stays latched to the row that it began over.
  const row = event.timeStamp - turned.at < PAUSE_MS ? turned.row : rowAt(event.target);
  turned = { row, at: event.timeStamp };
  if (!row) return;
  const before = row.scrollLeft;
  row.scrollLeft += event.deltaY;
  if (row.scrollLeft !== before) event.preventDefault();
}

/** How many pixels a press may move and still be a click. */
const SLIP = 5;

let held: { row: Element; x: number; left: number; isDragged?: boolean } | undefined;

function onDown({ pointerType, button, target, clientX: x }: PointerEvent): void {
  const row = pointerType === 'mouse' && button === 0 ? rowAt(target) : undefined;
  held = row && { row, x, left: row.scrollLeft };
}

function onMove({ buttons, clientX }: PointerEvent): void {
  if (!buttons) held = undefined;
  if (!held) return;
  const way = held.x - clientX;
  held.isDragged ||= Math.abs(way) > SLIP;
  if (held.isDragged) held.row.scrollLeft = held.left + way;
}

/** Suppresses the click that ends a drag. */
function onClick(event: MouseEvent): void {
  if (held?.isDragged) {
    event.stopPropagation();
    event.preventDefault();
  }
  held = undefined;
}

addEventListener('wheel', onWheel, { passive: false });
addEventListener('pointerdown', onDown);
addEventListener('pointermove', onMove);
addEventListener('click', onClick, { capture: true });
for (const own of ['dragstart', 'selectstart']) addEventListener(own, (event) => held && event.preventDefault());
