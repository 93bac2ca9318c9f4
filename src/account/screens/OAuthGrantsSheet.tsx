/*
 * Lists the outside apps that hold a grant on the account, with their scopes, and lets the user
 * revoke each one. The grants come from an OAuthApi client made for the session. Pressing "Tirar
 * acesso" stores the grant's `client_id` in `asked`, which swaps that button for a confirmation;
 * confirming revokes the grant and loads the list again. Loading failures belong to `grants`,
 * while those of a revocation come from `useAction`.
 */
import { useMemo, useState } from 'react';
import { Text, View } from 'react-native';
import { PRODUCT_API } from '../../api/endpoints';
import { OAuthApi, type OAuthGrant } from '../../api/oauth';
import type { SheetProps } from '../../app/context';
import { shortDate } from '../../irc/gateway';
import { Answered } from '../../ui/Answered';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { Icon } from '../../ui/Icon';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { Prompt } from '../../ui/Prompt';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { grantUsedText } from '../oauthGrants';

/** The outside apps that the user let into the account. */
export function OAuthGrantsSheet({ app: { session }, open, onClose }: SheetProps) {
  const s = useStyles(makeStyles);
  // Kept for as long as the session is the same, instead of being made anew in every render. The
  // token is given as a function, so the client can ask for the current one and is not bound to
  // the token that was valid when it was created.
  const client = useMemo(() => new OAuthApi(PRODUCT_API, () => session.client.getAccessToken()), [session]);
  const grants = useAnswer(() => client.grants(), open);
  const { busy, error, run, clear } = useAction(open);
  // The `client_id` of the grant whose confirmation is open. As there is just one value, asking
  // about a second app closes the prompt of the first.
  const [asked, setAsked] = useState('');

  // The order matters: the prompt closes only after the server has accepted. If `revokeGrant`
  // rejects, the two steps after it are skipped, so the prompt stays open for another try and the
  // error shows at the top.
  const revoke = (id: string) =>
    run(async () => {
      await client.revokeGrant(id);
      setAsked('');
      // Takes the revoked app off the screen by asking the server again, not by editing the list
      // here.
      await grants.load();
    });
  // Drops the error and the open confirmation, so that neither is there when the sheet is opened
  // again.
  const close = () => {
    clear();
    setAsked('');
    onClose();
  };

  return (
    <SheetPage
      open={open}
      onClose={close}
      title="Apps com acesso à sua conta"
      text="Apps de fora usam só o que você autorizou, pela API do Vorla. Nenhum deles entra na sua conta nem lê as suas conversas."
    >
      <Outcome error={error} />
      <Answered answer={grants} empty="Nenhum app de fora tem acesso à sua conta.">
        {(given) => (
          <Framed>
            {given.map((grant) => (
              <View key={grant.client_id} style={s.grant}>
                <Grant {...grant} />
                {asked === grant.client_id ? (
                  <Prompt
                    text="O app perde o acesso na hora e precisa pedir de novo para voltar a usar a sua conta."
                    yes={`Tirar acesso de ${grant.name}`}
                    danger
                    busy={busy}
                    onYes={() => revoke(grant.client_id)}
                    onNo={() => setAsked('')}
                  />
                ) : (
                  <Botao label="Tirar acesso" onPress={() => setAsked(grant.client_id)} />
                )}
              </View>
            ))}
          </Framed>
        )}
      </Answered>
      <Paragraph>
        Para autorizar um app novo, abra o link dele: a tela de consentimento abre no navegador, na versão web do Vorla.
      </Paragraph>
    </SheetPage>
  );
}

/**
 * One app: its name and dates, then a line for each scope. Sensitive scopes get another icon and
 * the warning colour.
 */
function Grant({ name, created_at, last_used_at, scopes }: OAuthGrant) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Spreading the name splits it by code points, so a name that starts with an emoji gives the
  // whole emoji and not half of a surrogate pair. A name such as "agenda" shows "A"; an empty one
  // has no first element, and the tile stays blank.
  return (
    <>
      <View style={s.app}>
        <View style={s.tile}>
          <Text style={s.initial}>{[...name][0]?.toUpperCase()}</Text>
        </View>
        <View style={s.names}>
          <Text numberOfLines={1} style={s.name}>
            {name}
          </Text>
          <Text style={s.used}>
            Autorizado em {shortDate(created_at)} · {grantUsedText(last_used_at)}
          </Text>
        </View>
      </View>
      {scopes.map(({ id, title, sensitive }) => (
        <View key={id} style={s.scope}>
          <Icon n={sensitive ? 'zap' : 'check'} s={16} c={sensitive ? t.wa : t.ok} />
          <Text style={s.title}>{title}</Text>
        </View>
      ))}
    </>
  );
}

const makeStyles = styles((t) => ({
  grant: { gap: 10, padding: 14, borderBottomWidth: 1, borderBottomColor: t.bd },
  app: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 40,
    height: 40,
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
  },
  initial: { fontFamily: t.font, fontSize: 17, fontWeight: '700', color: t.fg },
  names: { flex: 1, gap: 2 },
  name: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
  used: { fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.mf },
  scope: { flexDirection: 'row', gap: 8 },
  title: { flex: 1, fontFamily: t.font, fontSize: 13.5, lineHeight: 18, color: t.fg },
}));
