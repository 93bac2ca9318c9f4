import { ActivityIndicator, Image, Pressable, ScrollView, Text, View } from 'react-native';
import { FotoEditor } from '../../../media/screens/FotoEditor';
import { Icon } from '../../../ui/Icon';
import { IconBtn } from '../../../ui/IconBtn';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { Anexos } from '../../services/useAnexos';

/** The attachments of a text that is being written. */
export function AnexoStrip({ anexos: { list, subindo, remove, editando, editar, aplicarEdicao } }: { anexos: Anexos }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  if (!list.length && !subindo) return null;
  const edited = editando !== undefined && list[editando];
  return (
    <>
      <ScrollView horizontal keyboardShouldPersistTaps="handled" contentContainerStyle={s.strip}>
        {list.map(({ att: { name, url, file }, preview, orig }, index) => (
          <View key={url ?? file?.url} role="group" aria-label={`Anexo ${name}`} style={s.chip}>
            {preview ? <Image source={{ uri: preview }} style={s.preview} /> : <Icon n="file" s={22} c={t.mf} />}
            <Text numberOfLines={1} style={s.name}>
              {name}
            </Text>
            {orig && (
              <Pressable
                role="button"
                aria-label={`Editar ${name}`}
                hitSlop={6}
                disabled={subindo > 0}
                onPress={() => editar(index)}
                style={s.edit}
              >
                <Text style={s.editText}>Editar</Text>
              </Pressable>
            )}
            <IconBtn n="x" size={30} label={`Remover ${name}`} color={t.mf} onPress={() => remove(index)} />
          </View>
        ))}
        {subindo > 0 && (
          <View role="status" style={s.chip}>
            <ActivityIndicator aria-hidden color={t.prt} />
            <Text style={s.name}>Enviando…</Text>
          </View>
        )}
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
  edit: { padding: 6, borderRadius: 6 },
  editText: { fontFamily: t.font, fontSize: 13, fontWeight: '700', color: t.prt },
}));
