/*
 * Puts a picked photo on a full-screen layer, from which it can be sent, edited first or dropped.
 * A finished edit is not stored here: it goes up through `onEdit` and comes back as `edited`,
 * which then decides the picture shown, the button texts and what gets sent. The editor is
 * rendered beside the layer and opened by a flag. A photo that came as a bare blob first gets an
 * object URL, so that there is something to show.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { closing } from '../../ui/ask';
import { Layer } from '../../ui/Layer';
import { useBack } from '../../ui/useBack';
import { useKept } from '../../ui/useKept';
import type { Size } from '../crop';
import { isEditable } from '../mediaType';
import type { Edited } from '../services/composerMedia';
import type { PickedMedia } from '../services/pickMedia';
import { ACCENT, Darkroom, PALE, Pill, Redondo, Title, Trouble, Words } from './Darkroom';
import { FotoEditor } from './FotoEditor';
import { WholePhoto } from './WholePhoto';

interface Props {
  foto?: PickedMedia | null;
  /** The last edit, which the caller keeps. */
  edited?: Edited;
  /** Why sending failed. */
  error?: string;
  onEdit(edited: Edited): void;
  /**
   * `dims` belong to the blob that is sent: the size of the edit's result, or the picked photo's
   * own, which may be unknown.
   */
  onSend(blob: PickedMedia['blob'], dims?: Size): void;
  onCancel(): void;
}

/** Shows a picked photo before it is sent, as it is or edited. */
export function FotoPrevia({ foto, ...props }: Props) {
  // The key gives another photo a fresh `Preview`, so that a `broken` flag does not carry over
  // from the one before.
  return foto ? <Preview key={foto.uri ?? foto.blob.name} foto={foto} {...props} /> : null;
}

function Preview({ foto, edited, error, onEdit, onSend, onCancel }: Props & { foto: PickedMedia }) {
  const [editing, setEditing] = useKept(foto, 'editing', false);
  const [broken, setBroken] = useState(false);
  const address = useAddress(foto);
  // Only a finished edit is worth a question: without one, `closing` gets false in place of the
  // text. The cancel button and going back share this one function, so both ask alike.
  const cancel = closing(!!edited && 'Descartar a foto editada?', onCancel);
  useBack(cancel);

  // Without a result the picked file goes out untouched. "Enviar sem editar" relies on that and
  // passes nothing, even though an edit exists.
  const send = (result?: Edited['result']) => {
    if (result) onSend(result.blob, { w: result.width, h: result.height });
    else onSend(foto.blob, foto.dims);
  };

  // An edit's file wins over the original. The value is undefined in the first render of a photo
  // without a uri, and the stage stays empty until there is an address.
  const uri = edited?.result.uri ?? address;
  return (
    <>
      <Layer label="Enviar foto">
        <Darkroom inset>
          <View style={s.header}>
            <Redondo n="x" label="Cancelar" onPress={cancel} />
            <Title>Enviar foto</Title>
          </View>
          <View role="img" aria-label="Foto a enviar" style={s.stage}>
            {uri && <WholePhoto key={uri} uri={uri} onError={() => setBroken(true)} />}
          </View>
          <View style={s.ways}>
            {broken && <Words style={s.broken}>{`Não deu para mostrar ${foto.blob.name ?? 'a foto'}.`}</Words>}
            <Trouble text={error} />
            <Pill
              icon="send"
              text={edited ? 'Enviar foto editada' : 'Enviar'}
              fill={ACCENT}
              onPress={() => send(edited?.result)}
            />
            <View style={s.row}>
              {isEditable(foto.blob.type) && (
                <Pill
                  icon="sliders"
                  text={edited ? 'Editar de novo' : 'Editar'}
                  style={s.way}
                  onPress={() => setEditing(true)}
                />
              )}
              {edited && <Pill text="Enviar sem editar" style={s.way} onPress={() => send()} />}
            </View>
          </View>
        </Darkroom>
      </Layer>
      <FotoEditor
        open={editing}
        source={foto}
        initial={edited?.edit}
        onCancel={() => setEditing(false)}
        onDone={(result, edit) => {
          // The edit returns as `edited`, so the preview shows its result and "Editar de novo"
          // goes on from these same settings.
          onEdit({ result, edit });
          setEditing(false);
        }}
      />
    </>
  );
}

/** The photo's own address, or an object URL until the caller unmounts. */
function useAddress({ uri, blob }: PickedMedia): string | undefined {
  const [made, setMade] = useState<string>();
  useEffect(() => {
    // A photo with a uri of its own needs no object URL, and nothing is revoked that this hook did
    // not make.
    if (uri) return;
    const address = URL.createObjectURL(blob);
    setMade(address);
    // An object URL keeps its blob in memory until it is revoked. This also runs when the photo
    // changes, not only on unmounting.
    return () => URL.revokeObjectURL(address);
  }, [uri, blob]);
  return uri ?? made;
}

const s = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 8 },
  stage: { flex: 1 },
  ways: { alignSelf: 'center', width: '100%', maxWidth: 480, gap: 10, padding: 16 },
  broken: { color: PALE, textAlign: 'center' },
  row: { flexDirection: 'row', gap: 10 },
  way: { flex: 1, paddingHorizontal: 10 },
});
