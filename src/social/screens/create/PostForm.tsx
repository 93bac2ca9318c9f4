/*
 * Edits a post's text, its strip of media and its poll, all held in the draft. Every control
 * builds a new value and passes it to `making.change`; arrays are copied, never changed in place.
 * Picking media and GIFs happens elsewhere, and so does editing a photo, for which this form only
 * records the photo's id in the draft.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { moveItem } from '../../../media/layers';
import { FAINT, Pill, Redondo } from '../../../media/screens/Darkroom';
import { MediaPreview } from '../../../platform/photos/MediaPreview';
import { Icon } from '../../../ui/Icon';
import { type ComposeMedia, isFilm, POLL_HOURS } from '../../draft';
import { OPTION_MAX, POLL_MAX, POLL_MIN } from '../../feed';
import { type FormProps, Hint, Input, Option, Options } from './controls';

/** A post or a video: its text, its media and its poll. */
export function PostForm({ draft, making, onGif }: FormProps & { onGif(): void }) {
  // `poll` is undefined when there is none, and a list of option texts otherwise. The poll button
  // switches between the two: a new poll starts with two empty options, and switching it off
  // throws the written ones away.
  const { text, media, poll } = draft;
  const { change } = making;
  return (
    <>
      <Input
        label="Texto da publicação"
        placeholder="Comece uma conversa… use # para entrar num assunto"
        multiline
        autoFocus
        value={text}
        onChangeText={(text) => change({ text })}
        style={s.text}
      />
      {media.length > 0 && (
        <ScrollView
          horizontal
          role="group"
          aria-label="Fotos da publicação"
          keyboardShouldPersistTaps="handled"
          style={s.strip}
          contentContainerStyle={s.tiles}
        >
          {media.map((item) => (
            <Tile key={item.id} item={item} draft={draft} making={making} />
          ))}
        </ScrollView>
      )}
      {poll && <Poll options={poll} onChange={(poll) => change({ poll })} />}
      <Options aria-label="Adicionar à publicação">
        <Option icon="image" text="Foto" label="Adicionar foto ou vídeo" onPress={making.addPhoto} />
        <Option icon="smile" text="GIF" label="Adicionar GIF" onPress={onGif} />
        <Option
          icon="poll"
          text="Enquete"
          label={poll ? 'Tirar a enquete' : 'Adicionar enquete'}
          on={!!poll}
          onPress={() => change({ poll: poll ? undefined : ['', ''] })}
        />
      </Options>
    </>
  );
}

/**
 * One item of the strip, with buttons to edit, remove and move it. Only an item with `image` can
 * be edited.
 */
function Tile({ item, draft: { media }, making: { change } }: FormProps & { item: ComposeMedia }) {
  // Found by identity, which works because the item comes from this same array.
  const place = media.indexOf(item);
  // Counted from 1, for the labels and for the check on the last place.
  const n = place + 1;
  // Returns a handler for one step. For the second photo, `move(-1)` calls `moveItem(media, 1,
  // 0)`. The arrows keep the target in range: the first photo has none to the left, the last none
  // to the right, and a single photo has neither.
  const move = (step: number) => () => change({ media: moveItem(media, place, place + step) });
  return (
    <View style={s.tile}>
      <View accessible role="img" aria-label={`Foto ${n}`} style={s.picture}>
        <MediaPreview uri={item.uri} video={isFilm(item)} />
        {isFilm(item) && (
          <View>
            <Icon n="play" s={32} fill="#fff" />
          </View>
        )}
      </View>
      <View style={s.ends}>
        {item.image && (
          <Pill
            icon="edit"
            text="Editar"
            label={`Editar a foto ${n}`}
            onPress={() => change({ editing: item.id })}
            style={s.edit}
          />
        )}
        <View style={s.right}>
          <Redondo
            n="x"
            size={32}
            label={`Tirar a foto ${n}`}
            onPress={() => change({ media: media.toSpliced(place, 1) })}
          />
        </View>
      </View>
      <View style={s.ends}>
        {place > 0 && <Redondo n="back" size={32} label={`Mover a foto ${n} para a esquerda`} onPress={move(-1)} />}
        <View style={s.right}>
          {n < media.length && (
            <Redondo n="chevR" size={32} label={`Mover a foto ${n} para a direita`} onPress={move(1)} />
          )}
        </View>
      </View>
    </View>
  );
}

/**
 * Handing over undefined removes the whole poll; any other change hands over a new list. An option
 * can be removed only above `POLL_MIN` and added only below `POLL_MAX`, so the buttons themselves
 * keep the number within bounds. The rows are keyed by place: taking the second of three options
 * away moves the third text into the second row, which works because each input shows the text it
 * is given.
 */
function Poll({ options, onChange }: { options: string[]; onChange(options?: string[]): void }) {
  return (
    <View role="group" aria-label="Enquete" style={s.poll}>
      {options.map((option, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an option has no id, only its place and its text
        <View key={place} style={s.choice}>
          <Input
            boxed
            label={`Opção ${place + 1} da enquete`}
            placeholder={`Opção ${place + 1}`}
            maxLength={OPTION_MAX}
            value={option}
            onChangeText={(text) => onChange(options.with(place, text))}
            style={s.whole}
          />
          {options.length > POLL_MIN && (
            <Redondo
              n="x"
              size={36}
              label={`Tirar opção ${place + 1}`}
              onPress={() => onChange(options.toSpliced(place, 1))}
            />
          )}
        </View>
      ))}
      <Options>
        {options.length < POLL_MAX && <Option icon="plus" text="Opção" onPress={() => onChange([...options, ''])} />}
        <Option icon="trash" text="Tirar enquete" onPress={() => onChange(undefined)} />
      </Options>
      <Hint>{`Fecha em ${POLL_HOURS} horas · até ${POLL_MAX} opções`}</Hint>
    </View>
  );
}

/**
 * `strip` must not grow, or the horizontal scroll view would take up the free height of the form.
 * In a tile the picture is positioned absolutely and takes no room, so `space-between` sends the
 * two rows of buttons to the top and the bottom. `right` holds its button at the right edge even
 * when the one on the left is missing.
 */
const s = StyleSheet.create({
  text: { minHeight: 110, fontSize: 18, lineHeight: 25, textAlignVertical: 'top' },
  strip: { flexGrow: 0 },
  tiles: { gap: 8 },
  tile: {
    justifyContent: 'space-between',
    width: 150,
    height: 190,
    padding: 6,
    borderRadius: 14,
    backgroundColor: FAINT,
    overflow: 'hidden',
  },
  picture: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center' },
  ends: { flexDirection: 'row' },
  right: { marginLeft: 'auto' },
  edit: { flexShrink: 1, gap: 5, minHeight: 32, paddingHorizontal: 10, backgroundColor: 'rgba(11,12,16,.6)' },
  poll: { gap: 10, padding: 12, borderWidth: 1, borderColor: FAINT, borderRadius: 16 },
  choice: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  whole: { flex: 1 },
});
