/*
 * Edits the text, background, stickers and audience of a story, writing each change straight to
 * the composition's draft and keeping no state of its own. Whether the draft has media decides the
 * layout: with media the text is a caption at the bottom, without it the text is large, centred
 * and comes with a choice of backgrounds. The sticker tools get the draft's overlays and hand back
 * a whole new list.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { SHADE } from '../../../media/screens/Darkroom';
import { readableOn } from '../../../themes/contrast';
import type { PostAudience } from '../../posts';
import { bgColor, STORY_BACKGROUNDS } from '../../stories';
import { type FormProps, Input, Option, Options } from './controls';
import { StoryOpcoes } from './StoryOpcoes';

interface Props extends FormProps {
  app: AppContext;
  /**
   * The audience in effect, already worked out by the parent; the draft's own field may be
   * undefined.
   */
  audience: PostAudience;
  /**
   * Opens the parent's sheet, whose pick goes to `making.addGif`. The GIF among the sticker tools
   * is a separate path and ends in `making.addGifSticker`.
   */
  onGif(): void;
}

export function StoryForm({ app, draft, making, audience, onGif }: Props) {
  const { change } = making;
  const hasMedia = draft.media.length > 0;
  // Drives a switch: pressing it while on writes undefined, which clears the explicit choice and
  // leaves the audience to `audienceOf` again. It is not offered for a channel's story.
  const isClose = audience === 'close_friends';
  return (
    <>
      <View style={[s.stage, hasMedia && s.under]}>
        <Input
          label="Texto do story"
          placeholder={hasMedia ? 'Escreva uma legenda' : 'Toque para escrever'}
          placeholderTextColor={hasMedia ? '#d5d6db' : readableOn(bgColor(draft.bg))}
          multiline
          value={draft.text}
          onChangeText={(text) => change({ text })}
          style={hasMedia ? s.caption : s.large}
        />
      </View>
      {!hasMedia && (
        <Options role="radiogroup" aria-label="Fundo do story" style={s.centred}>
          {STORY_BACKGROUNDS.map((bg, place) => (
            <Pressable
              key={bg}
              role="radio"
              aria-label={`Fundo ${place + 1}`}
              aria-checked={bg === draft.bg}
              hitSlop={5}
              onPress={() => change({ bg })}
              style={[s.dot, { backgroundColor: bgColor(bg) }, bg === draft.bg && s.chosen]}
            />
          ))}
        </Options>
      )}
      <View style={s.tools}>
        <StoryOpcoes
          session={app.session}
          api={app.api}
          layers={draft.overlays}
          onChange={(overlays) => change({ overlays })}
          onGif={making.addGifSticker}
        />
        <Options style={s.centred}>
          <Option
            icon="image"
            text={hasMedia ? 'Trocar mídia' : 'Foto'}
            label="Foto ou vídeo para o story"
            onPress={making.addPhoto}
          />
          <Option icon="smile" text="GIF" label="GIF para o story" onPress={onGif} />
          {!draft.channel && (
            <Option
              icon="star"
              text="Amigos próximos"
              label="Só amigos próximos"
              on={isClose}
              onPress={() => making.change({ audience: isClose ? undefined : 'close_friends' })}
            />
          )}
        </Options>
      </View>
    </>
  );
}

/**
 * `under` is laid over `stage` when there is media and only moves the text from the middle to the
 * bottom.
 */
const s = StyleSheet.create({
  stage: { flexGrow: 1, justifyContent: 'center' },
  under: { justifyContent: 'flex-end' },
  large: { fontSize: 28, lineHeight: 36, fontWeight: '700', textAlign: 'center' },
  caption: { paddingHorizontal: 14, fontSize: 17, backgroundColor: SHADE },
  centred: { justifyContent: 'center' },
  dot: { width: 34, height: 34, borderWidth: 1.5, borderColor: '#fff', borderRadius: 17 },
  chosen: { borderWidth: 4 },
  tools: { gap: 10, paddingVertical: 10, borderRadius: 18, backgroundColor: SHADE },
});
