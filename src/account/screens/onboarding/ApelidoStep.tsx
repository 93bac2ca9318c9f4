/*
 * Asks for a display name, below the account's handle, which is shown but can't be edited here.
 * The field shows what was typed or, before that, the name the session knows. Continue and the
 * keyboard's submit key both go through `next`, which saves the name with `session.setMyName` and
 * moves on only if that worked. A blank or unchanged name moves on with nothing sent.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import type { ChatSession } from '../../../session/ChatSession';
import { localpart, NICK_MAX, nickError } from '../../../text/nick';
import { Botao } from '../../../ui/Botao';
import { Field } from '../../../ui/form/controls';
import { Icon } from '../../../ui/Icon';
import { Outcome } from '../../../ui/Outcome';
import { Paragraph } from '../../../ui/Paragraph';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useSession } from '../../../ui/useSession';
import { Acoes } from './Acoes';
import { AgeNotice } from './AgeNotice';
import { Titulo } from './Titulo';

interface Props {
  session: ChatSession;
  backLabel: string;
  onBack(): void;
  onNext(): void;
}

export function ApelidoStep({ session, backLabel, onBack, onNext }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { busy, error, run } = useAction();
  const known = useSession(session, (of) => of.myName());
  // Undefined until the user types, so a name that reaches the session late still fills the field.
  // An emptied field is '' and stays empty, because `??` falls back only on null and undefined.
  const [typed, setTyped] = useState<string>();
  const name = typed ?? known;
  const handle = localpart(session.userId);

  const save = async () => {
    const nick = name.trim();
    // Returning here counts as success, which is what makes the name optional. With "ana" already
    // saved, typing " ana " trims to the same name and sends nothing.
    if (!nick || nick === session.myName()) return;
    const refusal = nickError(nick);
    // Throwing makes the action fail, so a refused name never reaches `setMyName` and the user
    // stays on this step.
    if (refusal) throw new Error(refusal);
    await session.setMyName(nick);
  };
  const next = async () => {
    // `save` must run inside `run`, which turns a failure into `error` and a falsy result;
    // otherwise `onNext` would be called with the name unsaved.
    if (await run(save, 'Não deu para salvar o nome.')) onNext();
  };
  return (
    <>
      <Titulo text="Como você quer ser chamado?" />
      <View style={s.part}>
        <Text style={s.label}>Apelido</Text>
        <View style={s.handle}>
          <Text style={s.nick} numberOfLines={1}>
            @{handle}
          </Text>
          <Icon n="check" s={16} c={t.ok} />
          <Text style={s.mine}>seu</Text>
        </View>
        <Paragraph>Único na rede. Pode trocar depois sem perder conversas, amigos ou histórico.</Paragraph>
      </View>
      <View style={s.part}>
        <Text style={s.label}>
          Nome de exibição{' '}
          <Text style={s.optional}>(opcional, não precisa ser único; de 2 a 20 caracteres, sem espaço)</Text>
        </Text>
        <Field
          label="Nome de exibição"
          placeholder={handle}
          value={name}
          onChangeText={setTyped}
          autoCorrect={false}
          maxLength={NICK_MAX}
          returnKeyType="next"
          onSubmitEditing={next}
          style={s.field}
        />
      </View>
      <AgeNotice lead="Próximo passo: confirmar sua idade" />
      <Outcome error={error} />
      <Acoes>
        <Botao label={backLabel} disabled={busy} onPress={onBack} />
        <Botao label="Continuar" primary flex busy={busy} onPress={next} />
      </Acoes>
    </>
  );
}

const makeStyles = styles((t) => ({
  part: { gap: 8 },
  label: { fontFamily: t.font, fontSize: 14, lineHeight: 20, fontWeight: '700', color: t.fg },
  optional: { fontWeight: '400', color: t.mf },
  handle: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 48,
    paddingHorizontal: 14,
    borderWidth: 2,
    borderColor: t.pr,
    borderRadius: t.radiusSm,
  },
  nick: { flex: 1, fontFamily: t.font, fontSize: 16, fontWeight: '600', color: t.fg },
  mine: { fontFamily: t.font, fontSize: 13.5, fontWeight: '600', color: t.ok },
  field: { minHeight: 48 },
}));
