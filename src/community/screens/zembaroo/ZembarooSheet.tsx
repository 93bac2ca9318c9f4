import { useState } from 'react';
import type { AppContext } from '../../../app/context';
import { Sheet } from '../../../ui/Sheet';
import { useSession } from '../../../ui/useSession';
import type { ZembarooView } from '../../zembaroo';
import { Config } from './Config';
import { Ranking } from './Ranking';

interface Props {
  app: AppContext;
  roomId: string;
  /** The view to begin with. */
  open: ZembarooView;
  onClose(): void;
}

/** A channel's quiz: its ranking, and the settings of its games. Each view is loaded anew when it is shown. */
export function ZembarooSheet({ app, roomId, open, onClose }: Props) {
  const [view, setView] = useState(open);
  const name = useSession(app.session, (of) => of.room(roomId)?.name);
  const canEdit = useSession(app.session, (of) => of.canEditChannel(roomId));
  const shared = { api: app.api, roomId, channel: name && `#${name}`, canEdit, onClose };
  return (
    <Sheet open label="Zembaroo" height="92%" onClose={onClose}>
      {view === 'placar' ? (
        <Ranking {...shared} onSwitch={() => setView('jogo')} />
      ) : (
        <Config {...shared} onSwitch={() => setView('placar')} />
      )}
    </Sheet>
  );
}
