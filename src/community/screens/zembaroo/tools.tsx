// The quiz in a room's composer.

import { useEffect, useEffectEvent } from 'react';
import type { ComposerContext, LocalCommand } from '../../../chat/services/composerContext';
import { sheetOnDemand } from '../../../ui/onDemand';
import { onOpenZembaroo, zembarooBlock } from '../../services/zembaroo';
import { type ZembarooView, zembarooCommand } from '../../zembaroo';

const ZembarooSheet = sheetOnDemand(async () => ({ default: (await import('./ZembarooSheet')).ZembarooSheet }));

const show = ({ app, roomId, open }: ComposerContext, view: ZembarooView) =>
  open((onClose) => <ZembarooSheet app={app} roomId={roomId} open={view} onClose={onClose} />);

export const zembarooLine: LocalCommand = (c) => {
  const { app, roomId, text, threadOf } = c;
  const view = !threadOf && zembarooCommand(text);
  if (!view) return;
  return zembarooBlock(app, roomId) || (() => show(c, view));
};

/** Shows the sheet when one of the room's cards asks for it. */
export function useZembarooCards(c: ComposerContext): void {
  const { roomId, threadOf } = c;
  const asked = useEffectEvent((view: ZembarooView) => show(c, view));
  useEffect(() => (threadOf ? undefined : onOpenZembaroo(roomId, (view) => asked(view))), [roomId, threadOf]);
}
