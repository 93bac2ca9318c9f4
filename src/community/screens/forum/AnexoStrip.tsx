/*
 * Draws the attachments of a draft as a row of chips, with the photo editor on top while one of
 * them is being edited. It keeps no state: the list, the upload progress and the index being
 * edited come from the anexos object, and each button calls back into it with the chip's index.
 */
import { Pressable, ScrollView, Text, View } from 'react-native';
import { FotoEditor } from '../../../media/screens/FotoEditor';
import { Icon } from '../../../ui/Icon';
import { IconBtn } from '../../../ui/IconBtn';
import { OpaqueImage } from '../../../ui/OpaqueImage';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { Anexos } from '../../services/useAnexos';

/** The attachments of a text that is being written. */
export function AnexoStrip({ anexos }: { anexos: Anexos }) {
  // Both hooks must stay above the early return, since React needs the same hooks on every render,
  // also when the list becomes empty.
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The index is the only handle on an attachment, so it must match the position in this very
  // list. Each chip shows one state: a failed one offers a retry, one without att or with a next
  // is still sending, and a finished one can be edited only if it has an orig. Editing is disabled
  // while anything is uploading.
  const { list, subindo, remove, retry, editando, editar, aplicarEdicao } = anexos;
  if (!list.length) return null;
  // The comparison with undefined matters because index 0 is a valid choice. An index past the end
  // of the list gives undefined, and the editor does not open.
  const edited = editando !== undefined && list[editando];
  return (
    <>
      <ScrollView horizontal keyboardShouldPersistTaps="handled" contentContainerStyle={s.strip}>
        {list.map(({ name, file, att, failed, orig, next }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: chips have no state, and two may be the same file
          <View key={index} role="group" aria-label={`Anexo ${name}`} style={s.chip}>
            {file.uri ? (
              <OpaqueImage source={{ uri: file.uri }} style={s.preview} />
            ) : (
              <Icon n="file" s={22} c={t.mf} />
            )}
            <Text numberOfLines={1} style={[s.name, failed && s.failed]}>
              {name}
            </Text>
            {failed ? (
              <Action text="Enviar de novo" label={`Enviar ${name} de novo`} onPress={() => retry(index)} />
            ) : !att || next ? (
              <Text role="status" accessibilityLiveRegion="polite" style={s.sending}>
                Enviando…
              </Text>
            ) : (
              orig && (
                <Action text="Editar" label={`Editar ${name}`} disabled={subindo > 0} onPress={() => editar(index)} />
              )
            )}
            <IconBtn n="x" size={30} label={`Remover ${name}`} color={t.mf} onPress={() => remove(index)} />
          </View>
        ))}
      </ScrollView>
      {edited && (
        <FotoEditor
          open
          source={edited.orig}
          initial={edited.edit}
          onCancel={() => editar(undefined)}
          onDone={(photo, edit) => aplicarEdicao(editando, photo, edit)}
        />
      )}
    </>
  );
}

/**
 * The visible text is the same on several chips, so label carries the file name to tell them apart
 * in a screen reader.
 */
interface ActionProps {
  text: string;
  label: string;
  disabled?: boolean;
  onPress(): void;
}

/**
 * The rest of the props, disabled and onPress, go straight to the Pressable. The hit area reaches
 * 6 beyond the padding on each side, as the text alone is a small target.
 */
function Action({ text, label, ...press }: ActionProps) {
  const s = useStyles(makeStyles);
  return (
    <Pressable role="button" aria-label={label} hitSlop={6} {...press} style={s.action}>
      <Text style={s.actionText}>{text}</Text>
    </Pressable>
  );
}

/**
 * In the chip, failed comes after name, so its colour replaces the normal one. The minimum height
 * exceeds the 36 of a preview, so chips with and without one are equally tall.
 */
const makeStyles = styles((t) => ({
  strip: { gap: 8 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 46,
    paddingHorizontal: 6,
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
  },
  preview: { width: 36, height: 36, borderRadius: 6 },
  name: { maxWidth: 120, fontFamily: t.font, fontSize: 13, color: t.fg },
  failed: { color: t.de },
  sending: { fontFamily: t.font, fontSize: 13, color: t.mf },
  action: { padding: 6, borderRadius: 6 },
  actionText: { fontFamily: t.font, fontSize: 13, fontWeight: '700', color: t.prt },
}));
