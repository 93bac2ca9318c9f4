// The quiz in a room's composer.

import { useEffect, useEffectEvent } from 'react';
import type { ComposerContext, LocalCommand } from '../../../chat/services/composerContext';
import { OPERATOR } from '../../../text/levels';
import { sheetOnDemand } from '../../../ui/onDemand';
import { onOpenZembaroo, zembarooBlock } from '../../services/zembaroo';
import { type ZembarooView, zembarooCommand } from '../../zembaroo';

/**
 * The module has only a named export, so it is wrapped as the `default` one that the loader is
 * given here.
 */
const ZembarooSheet = sheetOnDemand(async () => ({ default: (await import('./ZembarooSheet')).ZembarooSheet }));

const show = ({ app, roomId, open }: ComposerContext, view: ZembarooView) =>
  open((onClose) => <ZembarooSheet app={app} roomId={roomId} open={view} onClose={onClose} />);

const UNKNOWN = 'comando /zembaroo não existe · digite // para mandar uma barra';

/** "/ranking" is for everybody; "/zembaroo" only exists for who may start a game. */
export const zembarooLine: LocalCommand = (c) => {
  const { app, roomId, text, threadOf } = c;
  const { session, api } = app;
  // False inside a thread, so there the text is not treated as a quiz command.
  const view = !threadOf && zembarooCommand(text);
  if (!view) return;
  const block = zembarooBlock(app, roomId);
  const isOperator = session.oper || session.powerOf(roomId, session.userId) >= OPERATOR;
  if (isOperator || !/^\s*\/zembaroo/i.test(text)) return block || (() => show(c, view));
  // Whoever isn't an operator gets the text for an unknown command here, not the reason of the
  // block.
  if (block) return UNKNOWN;
  return async () => {
    const { config } = await api.zembaroo(roomId, 'config');
    if (config?.quem_inicia !== 'todos') throw new Error(UNKNOWN);
    show(c, view);
  };
};

/** Shows the sheet when one of the room's cards asks for it. */
export function useZembarooCards(c: ComposerContext): void {
  const { roomId, threadOf } = c;
  // Reads the `c` of the latest render, so the subscription below is renewed only when the room or
  // thread changes.
  const asked = useEffectEvent((view: ZembarooView) => show(c, view));
  useEffect(() => (threadOf ? undefined : onOpenZembaroo(roomId, (view) => asked(view))), [roomId, threadOf]);
}
