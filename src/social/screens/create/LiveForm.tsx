/*
 * Edits the part of the draft that belongs to a live: title, switches, cover and an optional start
 * time. It keeps no state of its own; each control shows a value of the draft and sends its change
 * through `making`. The button that starts or schedules the live isn't here.
 */
import { StyleSheet, View } from 'react-native';
import { FAINT } from '../../../media/screens/Darkroom';
import { MediaPreview } from '../../../platform/photos/MediaPreview';
import { LIVE_TITLE_MAX } from '../../stories';
import { type FormProps, Hint, Input, Option, Options, Section } from './controls';
import { QuandoCampo } from './QuandoCampo';

/**
 * `key` names the flag in `draft.live`, and the rest is spread onto the option. `as const` keeps
 * the keys as literals, so they can index `live`.
 */
const SWITCHES = [
  { key: 'chat', text: 'Chat ao vivo', icon: 'msg' },
  { key: 'requests', text: 'Pedidos para entrar', icon: 'userPlus' },
  { key: 'record', text: 'Gravar', icon: 'video' },
] as const;

export function LiveForm({ draft, making }: FormProps) {
  const { text, live, cover, scheduled, starts } = draft;
  // Takes just the fields that change. `live` is a nested object, so a switch hands over a whole
  // copy with one flag turned; without the spread the other two would be lost.
  const { change } = making;
  // Leaves `starts` alone: switching the schedule off hides the field, and switching it on again
  // brings back the time chosen before.
  const schedule = () => {
    making.tell('');
    change({ scheduled: !scheduled });
  };
  return (
    <>
      <View style={s.titled}>
        <Input
          boxed
          label="Título da live"
          placeholder="Hooks na prática ✨"
          autoFocus
          maxLength={LIVE_TITLE_MAX}
          value={text}
          onChangeText={(text) => change({ text })}
          style={s.title}
        />
        <Hint>Título da live · câmera e microfone ligam ao começar</Hint>
      </View>
      <Options aria-label="Opções da live">
        {SWITCHES.map(({ key, ...looks }) => (
          <Option
            key={key}
            role="switch"
            {...looks}
            on={live[key]}
            onPress={() => change({ live: { ...live, [key]: !live[key] } })}
          />
        ))}
      </Options>
      <Section title="CAPA (OPCIONAL)">
        <Options>
          {cover ? (
            <>
              <View accessible role="img" aria-label="Capa da live" style={s.cover}>
                <MediaPreview uri={cover.uri} video={false} />
              </View>
              <Option icon="x" text="Tirar" label="Tirar a capa" onPress={() => change({ cover: undefined })} />
            </>
          ) : (
            <Option icon="image" text="Escolher capa" label="Escolher uma foto de capa" onPress={making.pickCover} />
          )}
        </Options>
      </Section>
      <Options>
        <Option role="switch" icon="calendar" text="Agendar para depois" on={scheduled} onPress={schedule} />
      </Options>
      {scheduled && (
        <View style={s.titled}>
          <QuandoCampo
            dark
            label="Começa em (de 5 minutos a 30 dias)"
            value={starts}
            onChange={(starts) => change({ starts })}
          />
          <Hint>Aparece no Início como live agendada, com a contagem. Na hora, abra e toque em Começar agora.</Hint>
        </View>
      )}
    </>
  );
}

/**
 * The cover's box is 16:9, and `overflow` cuts the picture to its rounded corners.
 */
const s = StyleSheet.create({
  titled: { gap: 8 },
  title: { fontSize: 22, fontWeight: '700' },
  cover: { width: 128, height: 72, borderRadius: 10, backgroundColor: FAINT, overflow: 'hidden' },
});
