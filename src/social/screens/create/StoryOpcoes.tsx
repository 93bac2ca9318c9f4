/*
 * Lists the stickers as chips that remove themselves when pressed, and below them a row of tools
 * that each open a sheet. The list belongs to the parent: removing or adding builds a new one from
 * `layers` and passes it to `onChange`. Only the open tool is kept here, and it decides which of
 * the two sheets shows. A GIF takes its own way through `onGif`, because it has to be uploaded
 * first.
 */
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import type { GifItem } from '../../../api/gifs';
import type { ProductApi } from '../../../api/ProductApi';
import { FAINT, Words } from '../../../media/screens/Darkroom';
import { GifSheet } from '../../../media/screens/GifSheet';
import type { ChatSession } from '../../../session/ChatSession';
import { Icon } from '../../../ui/Icon';
import type { StoryOverlay } from '../../posts';
import { addStoryOverlay, overlayLabel, removeStoryOverlay } from '../../storyOverlays';
import { ToolSheet } from './ToolSheet';

/**
 * The order here is the order on screen. `as const` keeps the keys literal, so the type of the
 * open tool is derived from this list. Each key but 'gif' must also have an entry in ToolSheet's
 * own table.
 */
const TOOLS = [
  { key: 'mention', label: 'Marcar', icon: 'at' },
  { key: 'hashtag', label: 'Hashtag', icon: 'hash' },
  { key: 'music', label: 'Música', icon: 'headphones' },
  { key: 'poll', label: 'Enquete', icon: 'poll' },
  { key: 'question', label: 'Perguntas', icon: 'help' },
  { key: 'countdown', label: 'Contagem', icon: 'calendar' },
  { key: 'slider', label: 'Controle', icon: 'smile' },
  { key: 'gif', label: 'GIF', icon: 'image' },
] as const;

interface Props {
  session: ChatSession;
  api: ProductApi;
  /**
   * Treated as read-only; the chips are drawn straight from it, so a change shows once the parent
   * passes the new list back.
   */
  layers: StoryOverlay[];
  /**
   * Gets the complete list, not just the difference.
   */
  onChange(list: StoryOverlay[]): void;
  /** Uploads the GIF and appends it to the stickers as they are afterwards: `layers` may be stale by then. */
  onGif(gif: GifItem): void;
}

/** The stickers on a story, and the tools that put more there. */
export function StoryOpcoes({ session, api, layers, onChange, onGif }: Props) {
  // Undefined means no sheet. 'gif' opens the GifSheet while ToolSheet gets undefined; another key
  // does the reverse. ToolSheet stays mounted throughout, which lets it keep half-made input
  // between openings.
  const [tool, setTool] = useState<(typeof TOOLS)[number]['key']>();
  const close = () => setTool(undefined);

  return (
    <>
      {layers.length > 0 && (
        <ScrollView
          horizontal
          role="group"
          aria-label="Itens do story"
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={s.chips}
        >
          {layers.map((overlay) => (
            <Pressable
              key={overlay.id}
              role="button"
              aria-label={`Tirar ${overlayLabel(overlay)}`}
              onPress={() => onChange(removeStoryOverlay(layers, overlay.id))}
              style={s.chip}
            >
              <Words numberOfLines={1} style={s.chipText}>
                {overlayLabel(overlay)}
              </Words>
              <Icon n="x" s={14} />
            </Pressable>
          ))}
        </ScrollView>
      )}
      <ScrollView
        horizontal
        role="toolbar"
        aria-label="Ferramentas do story"
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={s.tools}
      >
        {TOOLS.map(({ key, label, icon }) => (
          <Pressable key={key} role="button" onPress={() => setTool(key)} style={s.tool}>
            <View style={s.disc}>
              <Icon n={icon} s={20} />
            </View>
            <Words style={s.toolText}>{label}</Words>
          </Pressable>
        ))}
      </ScrollView>
      <GifSheet api={api} open={tool === 'gif'} onClose={close} onPick={onGif} />
      <ToolSheet
        session={session}
        tool={tool === 'gif' ? undefined : tool}
        layers={layers}
        onClose={close}
        onAdd={(type, fields) => {
          // Starts from the `layers` of this render, which is fine as nothing is awaited in
          // between. Limits such as one poll per story are not checked here but left to
          // `addStoryOverlay`.
          onChange(addStoryOverlay(layers, type, fields));
          // ToolSheet doesn't call `onClose` after adding, so without this the sheet would stay
          // open, emptied.
          close();
        }}
      />
    </>
  );
}

const s = StyleSheet.create({
  chips: { gap: 6, paddingHorizontal: 10, paddingVertical: 4 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 36,
    paddingHorizontal: 12,
    borderRadius: 18,
    backgroundColor: FAINT,
  },
  chipText: { maxWidth: 160, fontSize: 13, fontWeight: '600' },
  tools: { flexGrow: 1, justifyContent: 'space-between', paddingHorizontal: 6 },
  tool: { alignItems: 'center', gap: 4, minWidth: 66, paddingVertical: 4, borderRadius: 12, outlineOffset: -2 },
  disc: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 42,
    height: 42,
    borderRadius: 21,
    backgroundColor: FAINT,
  },
  toolText: { fontSize: 11.5 },
});
