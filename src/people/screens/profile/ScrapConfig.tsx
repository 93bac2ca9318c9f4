import { useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { useName } from '../../../social/services/useName';
import { Answered } from '../../../ui/Answered';
import { Avatar } from '../../../ui/Avatar';
import { Botao } from '../../../ui/Botao';
import { Framed } from '../../../ui/Framed';
import { fontOf } from '../../../ui/font';
import { Toggle } from '../../../ui/form/rows';
import { Labelled } from '../../../ui/Labelled';
import { Outcome } from '../../../ui/Outcome';
import { Paragraph } from '../../../ui/Paragraph';
import { RadioRows } from '../../../ui/RadioRows';
import { TopBar } from '../../../ui/TopBar';
import { styles, useStyles } from '../../../ui/theme';
import { useRefusal } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import { SCRAP_WHO, type ScrapSettings } from '../../profile';
import { useScrapSettings } from '../../services/useScrapSettings';

const WHO = SCRAP_WHO.map(({ id, label, hint }) => ({ value: id, label, hint, name: `${label}: ${hint}` }));

/** Who may write on the user's wall, and who is barred from it. */
export default function ScrapConfig({ app }: { app: AppContext }) {
  const { api, nav } = app;
  const s = useStyles(makeStyles);
  const settings = useScrapSettings(api);
  const barred = useAnswer(() => api.scrapBlocks());
  const [error, setError] = useState('');
  const refusal = useRefusal();

  const attempt = (work: Promise<unknown>, otherwise: string) => {
    setError('');
    work.catch((failure) => setError(refusal(failure, otherwise)));
  };
  const save = (change: Partial<ScrapSettings>) => attempt(settings.save(change), 'Não deu para salvar.');
  const lift = async (userId: string) => {
    await api.unblockScrapper(userId);
    barred.change((ids = []) => ids.filter((id) => id !== userId));
  };
  return (
    <View style={s.screen}>
      <TopBar title="Configurações de recados" onBack={nav.back} />
      <ScrollView contentContainerStyle={s.parts}>
        <Labelled label="Quem pode deixar recado">
          <Answered answer={settings}>
            {({ who, auto_friends }) => (
              <>
                <RadioRows
                  label="Quem pode deixar recado"
                  value={who}
                  options={WHO}
                  onChange={(id) => save({ who: id })}
                />
                <Framed>
                  <Toggle
                    title="Aprovar recados de amigos automaticamente"
                    hint="Desligado: todo recado espera a sua aprovação."
                    on={auto_friends}
                    onChange={() => save({ auto_friends: !auto_friends })}
                  />
                </Framed>
              </>
            )}
          </Answered>
        </Labelled>
        <Labelled label="Bloqueados para recados">
          <Answered answer={barred}>
            {(ids) =>
              ids.length ? (
                ids.map((id) => (
                  <Barred
                    key={id}
                    app={app}
                    userId={id}
                    onLift={() => attempt(lift(id), 'Não deu para desbloquear.')}
                  />
                ))
              ) : (
                <Paragraph>Ninguém bloqueado.</Paragraph>
              )
            }
          </Answered>
        </Labelled>
      </ScrollView>
      {!!error && (
        <View style={s.foot}>
          <Outcome error={error} />
        </View>
      )}
    </View>
  );
}

function Barred({ app, userId, onLift }: { app: AppContext; userId: string; onLift(): void }) {
  const s = useStyles(makeStyles);
  const name = useName(app.session, userId);
  return (
    <View style={s.row}>
      <Avatar id={userId} name={name} size={34} />
      <Text numberOfLines={1} style={s.name}>
        {name}
      </Text>
      <Botao small label="Desbloquear" name={`Desbloquear ${name}`} onPress={onLift} />
    </View>
  );
}

const makeStyles = styles((t, look) => ({
  screen: { flex: 1, backgroundColor: t.card },
  parts: { gap: 22, padding: 16 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  name: fontOf(t, look)(15, { flex: 1, fontWeight: '600' }),
  foot: { padding: 16, borderTopWidth: 1, borderTopColor: t.bd },
}));
