/*
 * Gives a list's cards their callbacks and holds the two posts, one for the menu and one for
 * sharing, that decide which sheet shows. The menu's items receive the share setter, so the menu
 * can lead on to the share sheet.
 */
import { useCallback, useState } from 'react';
import type { AppContext } from '../../app/context';
import { MenuSheet } from '../../chat/screens/MenuSheet';
import type { SocialPost } from '../posts';
import { openPost, postMenuItems } from '../services/postMenuItems';
import { ShareSheet } from './ShareSheet';

/** The callbacks for all cards of a list, and the sheets that they open. `reload` is called after a deletion. */
export function usePostSheets(app: AppContext, reload: () => unknown) {
  const [inMenu, setInMenu] = useState<SocialPost>();
  const [shared, setShared] = useState<SocialPost>();
  const onOpen = useCallback((post: SocialPost) => openPost(app, post), [app]);
  const sheets = (
    <>
      {inMenu && (
        <MenuSheet
          open
          title={inMenu.kind === 'live' ? 'Live' : 'Publicação'}
          items={postMenuItems(app, inMenu, reload, setShared)}
          onClose={() => setInMenu(undefined)}
        />
      )}
      <ShareSheet app={app} post={shared} onClose={() => setShared(undefined)} />
    </>
  );
  // `sheets` must be rendered by the caller, or setting a post shows nothing.
  return { onOpen, onMenu: setInMenu, onShare: setShared, sheets };
}
