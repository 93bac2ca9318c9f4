/*
 * Shows either the list of themes or, while a draft is set, the editor in its place. Cards and the
 * save and delete actions hand apply a function that derives the next choice from the current one,
 * and the marks on the cards are worked out from the choice read by useThemeChoice. Editing,
 * importing and creating all enter the editor through one function. A single error state serves
 * the list, the editor and the delete sheet, so it is cleared whenever one of the last two opens
 * or closes.
 */
import { type ReactNode, useState } from 'react';
import { ScrollView, Text, useColorScheme, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { setMessageOption, useMessageOptions } from '../../chat/services/useMessageOptions';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { Segmented } from '../../ui/form/controls';
import { Toggle } from '../../ui/form/rows';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles, useThemeChoice } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import {
  activeSavedTheme,
  deleteOwnTheme,
  pickPreset,
  pickSaved,
  resolveTheme,
  saveOwnTheme,
  themeChoiceName,
} from '../themeChoice';
import type { ThemeDraft } from '../themeDraft';
import { THEME_PRESETS } from '../themePresets';
import { DEFAULT_THEME_CHOICE, type SavedTheme } from '../themeSpec';
import { ImportPanel } from './ImportPanel';
import { SharePanel } from './SharePanel';
import { ThemeCard } from './ThemeCard';
import { ThemeEditor } from './ThemeEditor';
import { ThemeSheet } from './ThemeSheet';
import { useThemeChange } from './useThemeChange';

/**
 * The values are those of the irc flag itself, so this control and the compact mode toggle below
 * it drive the same setting.
 */
const MODELS = [
  { v: false, label: 'Moderno' },
  { v: true, label: 'Compacto', mono: true },
];

/** Chooses the look of the app, and keeps the user's own themes. */
export function Temas({ app, onClose }: { app: AppContext; onClose(): void }) {
  // The compact mode comes from the app context and is set there; it is no part of the theme
  // choice.
  const { session, irc, setIrc } = app;
  const s = useStyles(makeStyles);
  // The system may report no scheme at all; whatever is not 'dark' counts as light.
  const dark = useColorScheme() === 'dark';
  const choice = useThemeChoice(session);
  const options = useMessageOptions(session);
  // The theme being edited. Whether it is set decides alone between editor and list.
  const [draft, setDraft] = useState<ThemeDraft>();
  // The draft as it was when the editor opened. It is compared by identity, so an edit that
  // restores the old values still counts as a change.
  const [untouched, setUntouched] = useState<ThemeDraft>();
  const [panel, setPanel] = useState<'import' | 'share'>();
  // The saved theme waiting for a yes before it is deleted; the confirmation sheet is open while
  // this is set.
  const [leaving, setLeaving] = useState<SavedTheme>();
  const { apply, error, setError } = useThemeChange(session);
  const { busy, run } = useAction();

  const scheme = dark ? 'Escuro' : 'Claro';
  // The theme in use as it looks under the device's present scheme. A new theme starts from these
  // tokens, and the share sheet encodes them.
  const tokens = resolveTheme(choice, dark);
  const name = themeChoiceName(choice, dark);
  // Cards are compared with this by identity, so it has to be one of the objects in choice.saved
  // for its card to be marked.
  const own = activeSavedTheme(choice);
  // The id of the preset in use, or a falsy value in other modes. It marks the chosen preset and
  // also decides which preset card the Tab key reaches: that one, or the first when none is in
  // use.
  const ready = choice.mode === 'pronto' && choice.preset;

  // Opens the editor on a theme, or closes it when called without one. Both states get the same
  // object, so the draft starts out unchanged, and an error from the list does not follow the user
  // into the editor.
  const edit = (next?: ThemeDraft) => {
    setError('');
    setUntouched(next);
    setDraft(next);
  };
  // Opens the delete sheet for a theme, or closes it when called without one, with no error left
  // over from before.
  const askToDelete = (theme?: SavedTheme) => {
    setError('');
    setLeaving(theme);
  };
  // Message options are saved apart from the theme and do not go through apply, so a failure has
  // to be caught here to reach the shared error.
  const setOption = (change: Parameters<typeof setMessageOption>[1]) =>
    setMessageOption(session, change).catch(() => setError('Não consegui salvar a opção. Tente de novo.'));

  // Comes after all the hooks, because a return above any of them would change their order between
  // list and editor.
  if (draft) {
    const save = async () => {
      const saved = await apply((current) => saveOwnTheme(current, draft));
      // Editing can go on while the save runs, and each edit makes a new draft object. If draft A
      // is saved while the user has already typed draft B, now is no longer A, so the editor stays
      // open with B instead of dropping it. A failed save keeps the editor open too.
      if (saved) setDraft((now) => (now === draft ? undefined : now));
    };
    // Going back discards the draft by calling edit with nothing. The save goes through run, which
    // supplies the busy state for the button.
    return (
      <ThemeEditor
        draft={draft}
        onDraft={setDraft}
        isChanged={draft !== untouched}
        onBack={() => edit()}
        onSave={() => run(save)}
        busy={busy}
        error={error}
      />
    );
  }

  // The device card resolves the default choice, so it pictures the device's theme even when
  // another is in use; picking it passes null as the preset. While the delete sheet is open the
  // error shows only there, not behind it on the page as well. When the device's theme is shared,
  // its name is replaced by "Escuro" or "Claro", since "Do aparelho" would mean nothing to the
  // person receiving it.
  return (
    <>
      <TopBar
        title="Aparência"
        onBack={onClose}
        right={<Botao small primary icon="plus" label="Novo tema" onPress={() => edit({ name: '', tokens })} />}
      />
      <ScrollView contentContainerStyle={s.page}>
        <Labelled label="Temas">
          <Text style={s.text}>
            Usando agora: <Text style={s.name}>{name}</Text>. Vale em todos os seus aparelhos.
          </Text>
          <Grid label="Do aparelho">
            <ThemeCard
              name="Do aparelho"
              hint={`${scheme} agora`}
              tokens={resolveTheme(DEFAULT_THEME_CHOICE, dark)}
              selected={choice.mode === 'sistema'}
              onPress={() => apply((current) => pickPreset(current, null))}
            />
          </Grid>
          <Outcome error={leaving ? '' : error} />
        </Labelled>

        <Labelled label="Seus temas">
          {choice.saved ? (
            <Grid label="Seus temas">
              {choice.saved.map((theme) => (
                <ThemeCard
                  key={theme.id}
                  name={theme.name}
                  tokens={theme.tokens}
                  selected={theme === own}
                  onPress={() => apply((current) => pickSaved(current, theme.id))}
                  actions={
                    <>
                      <Botao
                        small
                        flex
                        icon="edit"
                        label="Editar"
                        name={`Editar ${theme.name}`}
                        onPress={() => edit(theme)}
                      />
                      <Botao
                        small
                        flex
                        danger
                        icon="trash"
                        label="Excluir"
                        name={`Excluir ${theme.name}`}
                        onPress={() => askToDelete(theme)}
                      />
                    </>
                  }
                />
              ))}
            </Grid>
          ) : (
            <Text style={s.text}>Toque em Novo tema para criar o seu.</Text>
          )}
        </Labelled>

        <Labelled label="Prontos">
          <Grid label="Temas prontos">
            {THEME_PRESETS.map((preset, place) => (
              <ThemeCard
                key={preset.id}
                name={preset.name}
                tokens={preset.tokens}
                selected={preset.id === ready}
                skipped={ready ? preset.id !== ready : place > 0}
                onPress={() => apply((current) => pickPreset(current, preset.id))}
              />
            ))}
          </Grid>
        </Labelled>

        <Labelled label="Importar e compartilhar">
          <View style={s.buttons}>
            <Botao flex icon="download" label="Importar" onPress={() => setPanel('import')} />
            <Botao flex icon="forward" label="Compartilhar" onPress={() => setPanel('share')} />
          </View>
          <Text style={s.text}>Importe um tema pelo código ou mande o tema em uso para alguém.</Text>
        </Labelled>

        <Labelled label="Modelo do app">
          <Segmented label="Modelo do app" value={irc} options={MODELS} onChange={setIrc} />
          <Framed>
            <Toggle
              title="Modo compacto (IRC)"
              hint="Letra de código, listas mais densas."
              on={irc}
              onChange={() => setIrc(!irc)}
            />
            <Toggle
              title="Avatares nos apelidos"
              hint="No modo compacto, um avatar pequeno no lugar dos <> do apelido."
              on={options.nickAvatars}
              onChange={() => setOption({ nickAvatars: !options.nickAvatars })}
            />
            <Toggle
              title="Fonte de código nas mensagens"
              hint="O texto das mensagens em letra de código, também no modo moderno."
              on={options.monoMessages}
              onChange={() => setOption({ monoMessages: !options.monoMessages })}
            />
          </Framed>
        </Labelled>
      </ScrollView>

      {panel === 'import' && <ImportPanel onClose={() => setPanel(undefined)} onImport={edit} />}
      {panel === 'share' && (
        <SharePanel
          name={name.startsWith('Do aparelho') ? scheme : name}
          tokens={tokens}
          onClose={() => setPanel(undefined)}
        />
      )}
      {leaving && (
        <ThemeSheet title="Excluir tema" onClose={() => askToDelete()}>
          <Text style={s.text}>
            Excluir o tema “{leaving.name}”?{' '}
            {leaving.id === own?.id
              ? 'Ele está em uso; o app volta para o tema do aparelho.'
              : 'Isso vale em todos os seus aparelhos.'}
          </Text>
          <Outcome error={error} />
          <View style={s.buttons}>
            <Botao flex label="Cancelar" onPress={() => askToDelete()} />
            <Botao
              flex
              danger
              icon="trash"
              label="Excluir"
              busy={busy}
              onPress={() =>
                run(async () => {
                  // The sheet closes only after a successful delete; otherwise it stays open and
                  // shows the error, ready for another try.
                  if (await apply((current) => deleteOwnTheme(current, leaving.id))) setLeaving(undefined);
                })
              }
            />
          </View>
        </ThemeSheet>
      )}
    </>
  );
}

/**
 * Groups cards for assistive technology: each card is a radio, and this supplies the named
 * radiogroup around them.
 */
function Grid({ label, children }: { label: string; children: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <View role="radiogroup" aria-label={label} style={s.grid}>
      {children}
    </View>
  );
}

/**
 * Spacing and text follow the current theme: a space of 1 gives a page gap of 26, and a textSize
 * of 16 gives a line height of 23.2. In the grid, space-between makes the gap between columns out
 * of the width the cards leave free.
 */
const makeStyles = styles((t) => ({
  page: { gap: Math.round(26 * t.space), paddingHorizontal: 16, paddingTop: 18, paddingBottom: 40 },
  text: { fontFamily: t.font, fontSize: t.textSize, lineHeight: t.textSize * 1.45, color: t.mf },
  name: { fontWeight: '700', color: t.fg },
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 12 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
}));
