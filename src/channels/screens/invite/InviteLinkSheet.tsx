/*
 * Makes an invite link for a room as soon as it mounts, shows its address for copying or sharing,
 * and can make another with other limits or revoke the active ones. Creating and revoking are
 * separate actions with their own errors, but both report in one Outcome together with the copy
 * note. Each of them reloads the list of active links once its request has succeeded. The link in
 * the box and that list are separate state, so a revoked link has to be removed from both.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { ActivityIndicator, Pressable, Text, View } from 'react-native';
import { isForbidden } from '../../../api/ProductApi';
import type { AppContext } from '../../../app/context';
import { ignore } from '../../../base/ignore';
import { dotted } from '../../../base/strings';
import { copyText } from '../../../platform/clipboard';
import { shareText } from '../../../platform/shareText';
import { MONO } from '../../../themes/themeTokens';
import { Botao } from '../../../ui/Botao';
import { ChipChoice } from '../../../ui/Chip';
import { Icon } from '../../../ui/Icon';
import { Labelled } from '../../../ui/Labelled';
import { Outcome } from '../../../ui/Outcome';
import { SheetPage } from '../../../ui/SheetPage';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import {
  describeInviteLink,
  INVITE_DEFAULT,
  INVITE_EXPIRY_OPTIONS,
  INVITE_USES_OPTIONS,
  type InviteLink,
  inviteLinkUrl,
  inviteOptionsDiffer,
} from '../../invites';

const COPIED = 'Link copiado.';

interface Props {
  app: AppContext;
  roomId: string;
  onClose(): void;
}

/** Creates a new invite link each time it opens. It is mounted anew for each opening, so no stale answer reaches it. */
export default function InviteLinkSheet({ app: { api, session }, roomId, onClose }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Undefined until the first link has been made, and again once the link shown here is revoked. A
  // failed attempt to make another leaves the earlier link in place.
  const [link, setLink] = useState<InviteLink>();
  // The limits for the next link, not those of the link shown. inviteOptionsDiffer compares the
  // two, and the button for a new link stays disabled while they agree.
  const [options, setOptions] = useState(INVITE_DEFAULT);
  const [isOpen, setIsOpen] = useState(false);
  const [note, setNote] = useState('');
  // Two actions, so that revoking a link doesn't make the create button look busy. When both hold
  // an error, the one from revoking is shown.
  const making = useAction();
  const revoking = useAction();
  // Members may create links but only operators may list them, so a 403 counts as an empty list.
  const active = useAnswer(
    () => api.inviteLinks(roomId).catch((failure) => (isForbidden(failure) ? [] : Promise.reject(failure))),
    false,
  );

  // Clears the copy note and the revoking error first, because both belong to what happened before
  // and the revoking error would hide a new one from this action. If the request fails, neither
  // setLink nor the reload runs. The reload is not awaited, so the button is free again without
  // waiting for the list.
  const create = () =>
    making.run(async () => {
      setNote('');
      revoking.clear();
      setLink(await api.createInviteLink(roomId, options));
      active.load();
    }, 'Não deu para gerar o link.');
  // Asks the server first and changes the screen only after it has agreed. The update compares
  // codes against the current state because the box may hold another link by then: if A is being
  // revoked and B has been created meanwhile, B stays.
  const revoke = (code: string) =>
    revoking.run(async () => {
      await api.revokeInviteLink(roomId, code);
      setLink((current) => (current?.code === code ? undefined : current));
      await active.load();
    }, 'Não deu para desativar o link.');
  // The effect event lets the mount effect call create with an empty dependency list, so choosing
  // other options doesn't create a link by itself. On mount the options are still INVITE_DEFAULT.
  const opened = useEffectEvent(create);
  // void drops the promise, since React takes a value returned from an effect for its cleanup
  // function.
  useEffect(() => void opened(), []);

  const name = `#${session.room(roomId)?.name ?? ''}`;
  // Prefers the address that came with the link and builds one from the code otherwise. Without a
  // link it is empty: the box then shows a dash, or the spinner while one is being made, and both
  // buttons below are disabled.
  const address = link ? (link.url ?? inviteLinkUrl(link.code)) : '';
  // A failed copy clears the note, so that an earlier success message doesn't seem to confirm it.
  const copy = () =>
    copyText(address).then(
      () => setNote(COPIED),
      () => setNote(''),
    );
  // Only the 'copied' outcome needs a message, as nothing else would tell the user that the
  // address is now on the clipboard. Other outcomes leave the note as it was.
  const share = () =>
    ignore(shareText(`Convite para ${name}`, address).then((how) => how === 'copied' && setNote(COPIED)));
  return (
    <SheetPage
      open
      onClose={onClose}
      title={`Convidar para ${name}`}
      lead={<Icon n="link" c={t.prt} />}
      text="Quem abrir o link entra no canal, mesmo sem conta: cria a conta e cai direto aqui."
    >
      <View style={s.box}>
        {making.busy && !link ? (
          <ActivityIndicator aria-label="Gerando o link…" color={t.prt} />
        ) : (
          <Text selectable numberOfLines={1} style={[s.code, !link && s.muted]}>
            {address || '—'}
          </Text>
        )}
      </View>
      {link && <Text style={s.muted}>{describeInviteLink(link)}</Text>}
      <Outcome note={note} color={t.ok} error={revoking.error || making.error} />
      <View style={[s.row, s.buttons]}>
        <Botao flex icon="copy" label="Copiar" disabled={!link} onPress={copy} />
        <Botao flex primary icon="forward" label="Compartilhar" disabled={!link} onPress={share} />
      </View>

      <Pressable role="button" aria-expanded={isOpen} onPress={() => setIsOpen(!isOpen)} style={[s.row, s.opener]}>
        <Icon n="sliders" s={18} c={t.fg} />
        <Text style={s.label}>Validade e usos</Text>
        <Icon n={isOpen ? 'chevD' : 'chevR'} s={18} c={t.mf} />
      </Pressable>
      {isOpen && (
        <>
          <ChipChoice
            label="Expira depois de"
            options={INVITE_EXPIRY_OPTIONS.map(({ label, seconds }) => ({ label, id: seconds }))}
            value={options.expires_in}
            onChange={(expires_in) => setOptions({ ...options, expires_in })}
          />
          <ChipChoice
            label="Número máximo de usos"
            options={INVITE_USES_OPTIONS.map(({ label, uses }) => ({ label, id: uses }))}
            value={options.max_uses}
            onChange={(max_uses) => setOptions({ ...options, max_uses })}
          />
          <Botao
            icon="link"
            label="Gerar link novo"
            busy={making.busy}
            disabled={!inviteOptionsDiffer(link, options)}
            onPress={create}
          />
        </>
      )}

      {!!active.value?.length && (
        <Labelled label="Links ativos">
          {active.value.map((one) => (
            <View key={one.code} style={s.row}>
              <View style={s.grows}>
                <Text style={s.code}>{one.code}</Text>
                <Text style={s.muted}>{dotted(one.created_by_name, describeInviteLink(one))}</Text>
              </View>
              <Botao
                small
                danger
                label="Revogar"
                name={`Desativar o link ${one.code}`}
                onPress={() => revoke(one.code)}
              />
            </View>
          ))}
        </Labelled>
      )}
    </SheetPage>
  );
}

/**
 * code and muted serve both the box at the top and the rows of active links, so a change to them
 * shows in both places. The minimum height of the box keeps it from collapsing around the spinner
 * or the single line of text.
 */
const makeStyles = styles((t) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  buttons: { flexWrap: 'wrap' },
  grows: { flex: 1, gap: 2 },
  box: {
    justifyContent: 'center',
    minHeight: 48,
    paddingHorizontal: 14,
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
  },
  code: { fontFamily: MONO, fontSize: 14, color: t.fg },
  muted: { fontFamily: t.font, fontSize: 13, color: t.mf },
  opener: { minHeight: 44, borderRadius: t.radiusSm },
  label: { flex: 1, fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
}));
