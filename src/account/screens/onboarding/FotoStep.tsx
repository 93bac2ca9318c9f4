/*
 * Lets the user pick a square photo, preview it and send it as the profile picture, or skip. The
 * picked media lives in `photo`: its `uri` feeds the preview and its `blob` goes to `onSave`.
 * Picking and saving are separate actions sharing one error line.
 */
import { useEffect, useState } from 'react';
import { Image, Text, View } from 'react-native';
import { escolherFoto, type PickedMedia } from '../../../media/services/pickMedia';
import { SQUARE_HINT } from '../../../platform/files/pickFiles';
import { release } from '../../../platform/files/tempFiles';
import { Botao } from '../../../ui/Botao';
import { Outcome } from '../../../ui/Outcome';
import { Paragraph } from '../../../ui/Paragraph';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { Acoes } from './Acoes';
import { Titulo } from './Titulo';

interface Props {
  /**
   * Has to move on by itself: after a successful save this step calls nothing else.
   */
  onSave(image: Blob): Promise<unknown>;
  onSkip(): void;
  onBack?(): void;
}

export function FotoStep({ onSave, onSkip, onBack }: Props) {
  const s = useStyles(makeStyles);
  const [photo, setPhoto] = useState<PickedMedia | null>(null);
  // The cleanup holds the photo of its own render, so picking a second photo releases the first
  // one's file, and unmounting releases the last. Releasing earlier would take the file from under
  // the preview.
  useEffect(() => () => release(photo?.uri), [photo]);
  const picking = useAction();
  const saving = useAction();

  const pick = () => {
    // Drops the error of an earlier upload, which would otherwise still be shown beside the newly
    // picked photo.
    saving.clear();
    return picking.run(async () => {
      const picked = await escolherFoto({ square: true });
      // Nothing picked leaves the previous photo in place.
      if (picked) setPhoto(picked);
    }, 'Não deu para abrir a galeria.');
  };
  // A failed upload keeps `photo`, so the same picture can be sent again.
  const save = () => photo && saving.run(() => onSave(photo.blob), 'Não deu para enviar a foto.');
  return (
    <>
      <Titulo text="Sua foto de perfil" sub="Ajuda os amigos a te reconhecer. Você pode pular e escolher depois." />
      <View style={s.middle}>
        {photo ? (
          <Image source={{ uri: photo.uri }} aria-label="Prévia da foto" style={s.photo} />
        ) : (
          <View style={s.photo}>
            <Text style={s.nobody}>?</Text>
          </View>
        )}
        <Botao
          label={photo ? 'Escolher outra' : 'Escolher da galeria'}
          icon="image"
          disabled={saving.busy}
          onPress={pick}
        />
        {photo && <Paragraph>{SQUARE_HINT}</Paragraph>}
      </View>
      <Outcome error={picking.error || saving.error} />
      <Acoes>
        {onBack && <Botao label="Voltar" disabled={saving.busy} onPress={onBack} />}
        <Botao label="Pular" disabled={saving.busy} onPress={onSkip} />
        <Botao label="Usar esta foto" primary flex busy={saving.busy} disabled={!photo} onPress={save} />
      </Acoes>
    </>
  );
}

const makeStyles = styles((t) => ({
  middle: { alignItems: 'center', gap: 14 },
  photo: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 160,
    height: 160,
    borderRadius: 80,
    backgroundColor: t.sec,
  },
  nobody: { fontFamily: t.font, fontSize: 56, color: t.mf },
}));
