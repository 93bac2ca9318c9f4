/*
 * Lays GIF stickers over a story without catching touches. Positions are stored as fractions of
 * the frame, so the layer measures itself first and draws nothing until it knows its box. Each
 * sticker then fetches its own media and turns the fractions into pixels.
 */
import { useState } from 'react';
import { Image, type LayoutRectangle, StyleSheet, View } from 'react-native';
import type { ChatSession } from '../../../session/ChatSession';
import type { StoryOverlay } from '../../posts';
import { usePostMedia } from '../../services/usePostMedia';
import { STORY_GIF_WIDTH, storyGifRatio } from '../../stories';

/** The GIF stickers of a story, each at its own place. */
export function GifLayers({ session, list }: { session: ChatSession; list: StoryOverlay[] }) {
  const [box, setBox] = useState<LayoutRectangle>();
  return (
    <View style={s.layer} onLayout={({ nativeEvent }) => setBox(nativeEvent.layout)}>
      {box && list.map((o) => <GifLayer key={o.id} session={session} o={o} box={box} />)}
    </View>
  );
}

function GifLayer({ session, o, box }: { session: ChatSession; o: StoryOverlay; box: LayoutRectangle }) {
  const uri = usePostMedia(session, o.media, 0, 0, true);
  if (!uri) return null;
  // `x` and `y` give the centre, so half the size is taken off. In a box 400 wide, `x` 0.5 and a
  // width of 100 give a left of 150. Rotation and scale work around that same centre and do not
  // move it.
  const width = STORY_GIF_WIDTH * box.width;
  const height = width / storyGifRatio(o);
  return (
    <Image
      accessibilityLabel={o.text ? `GIF: ${o.text}` : 'GIF'}
      source={{ uri }}
      resizeMode="contain"
      style={{
        position: 'absolute',
        left: o.x * box.width - width / 2,
        top: o.y * box.height - height / 2,
        width,
        height,
        transform: [{ rotate: `${o.rot}deg` }, { scale: o.scale }],
      }}
    />
  );
}

const s = StyleSheet.create({ layer: { position: 'absolute', inset: 0, pointerEvents: 'none' } });
