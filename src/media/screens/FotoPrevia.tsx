import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { release } from '../../platform/files/tempFiles';
import { closing } from '../../ui/ask';
import { Layer } from '../../ui/Layer';
import { useBack } from '../../ui/useBack';
import type { Size } from '../crop';
import { isEditable } from '../mediaType';
import type { Edited } from '../services/composerMedia';
import type { PickedMedia } from '../services/pickMedia';
import { ACCENT, Darkroom, PALE, Pill, Redondo, Title, Trouble, Words } from './Darkroom';
import { FotoEditor } from './FotoEditor';
import { WholePhoto } from './WholePhoto';

interface Props {
  foto?: PickedMedia | null;
  /** Set, like `error`, for a photo that comes back because sending failed. The edit's file stays the caller's. */
  edited?: Edited;
  error?: string;
  /** With `edited`, the last edit and its file pass to the caller. */
  onSend(blob: PickedMedia['blob'], dims?: Size, edited?: Edited): void;
  onCancel(): void;
}

/** Shows a picked photo before it is sent, as it is or edited. */
export function FotoPrevia({ foto, ...props }: Props) {
  return foto ? <Preview key={foto.uri ?? foto.blob.name} foto={foto} {...props} /> : null;
}

function Preview({ foto, edited: initial, error, onSend, onCancel }: Props & { foto: PickedMedia }) {
  const [editing, setEditing] = useState(false);
  const [edited, setEdited] = useState(initial);
  const [broken, setBroken] = useState(false);
  const address = useAddress(foto);
  const cancel = closing(!!edited && 'Descartar a foto editada?', onCancel);
  useBack(cancel);

  const handedOn = useRef<Edited>(undefined);
  useEffect(
    () => () => {
      if (edited !== initial && edited !== handedOn.current) release(edited?.result.uri);
    },
    [edited, initial],
  );
  const send = (result?: Edited['result']) => {
    handedOn.current = edited;
    if (result) onSend(result.blob, { w: result.width, h: result.height }, edited);
    else onSend(foto.blob, foto.dims, edited);
  };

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
          setEdited({ result, edit });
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
    if (uri) return;
    const address = URL.createObjectURL(blob);
    setMade(address);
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
