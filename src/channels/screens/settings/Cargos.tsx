/*
 * Lets a user give, change and take away the roles of a channel, and switch on giving them at
 * entry. Members, holders and levels are read from the session on each render, and changes go back
 * to it inside run. The user's own power level and operator flag decide whether the form for a new
 * role appears, which roles it offers and which holders are locked. Roles travel as mode letters,
 * and an empty letter takes the role away.
 */
import { useEffect, useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import { dotted } from '../../../base/strings';
import type { RoleHolder } from '../../../session/channel/roles';
import type { MemberEntry } from '../../../session/records';
import { prefixMode } from '../../../text/modeTable';
import { localpart } from '../../../text/nick';
import { Avatar } from '../../../ui/Avatar';
import { Btn, Field } from '../../../ui/form/controls';
import { Group, Head, Note, Row, Toggle } from '../../../ui/form/rows';
import { Pill, Pills } from '../../../ui/Pill';
import { RoleName } from '../../../ui/RoleName';
import { Line } from '../../../ui/settings/parts';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { canGiveRoles, type RoleOption, roleLabel, roleLocked, roleOptions, roleReceiver } from '../../roles';
import type { SectionProps } from './parts';

/**
 * Marks accounts found in session.bots, both among the people to choose from and in the list of
 * holders.
 */
const AGENT = 'agente de IA';

export function Cargos({ app, room }: SectionProps) {
  const { session } = app;
  const { id } = room;
  const run = useRun();
  // The id of the holder whose role choices are unfolded, or an empty string for none.
  const [open, setOpen] = useState('');
  // Runs again when the section is given another room, as the form picks its people from the
  // session's members.
  useEffect(() => session.loadMembers(id), [session, id]);

  const level = session.powerOf(id, session.userId);
  const canGive = canGiveRoles(level, session.levels(id).powers, session.oper);
  const options = roleOptions(level, session.oper);
  const holders = session.roles(id);
  const isAuto = session.autoRole(id);
  // An empty letter removes the role and picks the matching message. Afterwards the panel folds
  // only if it is still this holder's: if the user has opened B while the change for A was
  // running, B stays open.
  const change = async (holder: RoleHolder, letter: string) => {
    await run(() => session.setRole(id, holder.id, letter), letter ? 'Cargo alterado' : 'Cargo tirado');
    setOpen((now) => (now === holder.id ? '' : now));
  };
  return (
    <>
      {canGive && <NewRole app={app} room={room} options={options} />}
      <Head>Ao entrar</Head>
      <Group>
        <Toggle
          title="Dar o cargo automaticamente ao entrar"
          hint="Quem tem cargo cadastrado recebe o cargo assim que entra, e o Servidor avisa na conversa."
          on={isAuto}
          onChange={() => run(() => session.setAutoRole(id, !isAuto), 'Salvo')}
        />
      </Group>
      <Head>Quem tem cargo</Head>
      <Group>
        {!holders.length && <Row hint="Ninguém com cargo ainda." />}
        {holders.map((stored) => {
          // A service account creates the channel's room, so the founder is not its creator: their power level tells.
          const holder = { ...stored, owner: stored.owner || prefixMode(stored.power) === 'q' };
          // Gets the adjusted holder, so a founder known only by their power level is judged as an
          // owner here too.
          const locked = roleLocked(holder, level, session.oper, canGive);
          // The lock wins over the open id, so a panel folds by itself if the user loses the right
          // to change this holder while it is open.
          const isOpen = open === holder.id && !locked;
          return (
            <Row column key={holder.id}>
              <Holder
                holder={holder}
                isBot={session.bots.has(holder.id)}
                isOpen={isOpen}
                onPress={locked ? undefined : () => setOpen(isOpen ? '' : holder.id)}
              />
              {isOpen && (
                <>
                  <Roles
                    options={options}
                    letter={prefixMode(holder.power)}
                    onPick={(letter) => change(holder, letter)}
                  />
                  <Line>
                    <Btn small label="Tirar o cargo" onPress={() => change(holder, '')} />
                  </Line>
                </>
              )}
            </Row>
          );
        })}
      </Group>
    </>
  );
}

function NewRole({ app: { session }, room: { id }, options }: SectionProps & { options: RoleOption[] }) {
  const s = useStyles(makeStyles);
  const run = useRun();
  // The text and the tapped account share one state so that they change together. Typing sets only
  // the text and thereby forgets the tapped id; otherwise the role could go to the person tapped
  // earlier although the field now names someone else.
  const [{ typed, tapped }, setField] = useState<{ typed: string; tapped?: string }>({ typed: '' });
  // This starting letter may be missing from the options of a user with a low level. No pill is
  // lit then, and the button stays disabled until an offered role is picked.
  const [letter, setLetter] = useState('o');
  // Memoized by the room's state: typing and presence don't rebuild the search index over this list.
  const members = session.memo(`candidates:${id}`, () => session.members(id), `state:${id}`, 'accounts');
  // The receiver is worked out anew from the text, the tapped id and the current members on each
  // render, not stored. Without one the button is disabled and a note gives the reason. isUnclear
  // means that several people share the typed name, so the choices show account ids to tell them
  // apart.
  const { receiver, choices, isUnclear } = roleReceiver(members, typed, session.userId, tapped);

  // Empties the field only after success, so a failed attempt can be repeated without typing the
  // name again. The chosen role stays for the next person.
  const give = async ({ id: userId }: MemberEntry) => {
    if (await run(() => session.setRole(id, userId, letter), 'Cargo cadastrado')) setField({ typed: '' });
  };
  // Only explains the limit to the user; the roles on offer come from the options passed in.
  const limit = session.oper
    ? 'Como operador global, você dá qualquer cargo (o servidor confere).'
    : 'Só dá cargo abaixo do seu.';
  return (
    <>
      <Head>Cadastrar cargo</Head>
      <Group>
        <Row column hint={`Digite @ para escolher entre quem está no canal agora. ${limit}`}>
          <Field
            label="Apelido"
            placeholder="@apelido"
            autoCorrect={false}
            value={typed}
            onChangeText={(text) => setField({ typed: text })}
          />
          {choices.length > 0 && (
            <View role="group" aria-label="Pessoas no canal">
              {choices.map(({ id: userId, name }) => (
                <Pressable
                  key={userId}
                  role="button"
                  onPress={() => setField({ typed: `@${name}`, tapped: userId })}
                  style={s.person}
                >
                  <Avatar id={userId} name={name} size={26} presence={session.presenceOf(userId)} />
                  <Text numberOfLines={1} style={s.name}>
                    {name}
                  </Text>
                  <Note lines={1}>
                    {session.bots.has(userId) ? AGENT : (isUnclear || localpart(userId) !== name) && userId}
                  </Note>
                </Pressable>
              ))}
            </View>
          )}
          <Roles options={options} letter={letter} onPick={setLetter} />
          <Btn
            kind="p"
            label="Cadastrar"
            disabled={!receiver || !options.some(({ value }) => value === letter)}
            onPress={() => receiver && give(receiver)}
          />
          {!receiver && !!typed.trim() && (
            <Note>
              {isUnclear
                ? 'Mais de uma pessoa tem esse nome: toque em uma.'
                : 'Só dá cargo para quem está no canal agora.'}
            </Note>
          )}
        </Row>
      </Group>
    </>
  );
}

/**
 * Holds no state of its own, and what a tap does depends on the caller: in the form it only
 * selects a letter, while under a holder it sends the change at once. If the letter matches none
 * of the options, no pill is lit.
 */
function Roles({ options, letter, onPick }: { options: RoleOption[]; letter: string; onPick(letter: string): void }) {
  return (
    <Pills>
      {options.map(({ value, label }) => (
        <Pill key={value} label={label} on={value === letter} onPress={() => onPick(value)} />
      ))}
    </Pills>
  );
}

interface HolderProps {
  holder: RoleHolder;
  isBot: boolean;
  isOpen: boolean;
  /** Absent where the user may not change the role. */
  onPress?(): void;
}

/**
 * Shows a holder's name with their role, whether they are away and whether they are a bot.
 * Ownership goes before the letter, so an owner reads as founder whatever their power gives.
 */
function Holder({ holder: { id, name, power, owner, here }, isBot, isOpen, onPress }: HolderProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const letter = prefixMode(power);
  // slice(2) leaves out the first two characters of the role's label. Without a letter the role is
  // empty.
  const role = owner ? 'Founder (~) · fundador' : letter && roleLabel(letter).slice(2);
  // Built once for both cases below, so locked and changeable holders look alike apart from the
  // action text.
  const person = (
    <>
      <Avatar id={id} name={name} size={34} />
      <View style={s.grows}>
        <RoleName power={power} name={name} t={t} style={s.name} />
        <Note>{dotted(role, !here && 'fora do canal', isBot && AGENT)}</Note>
      </View>
    </>
  );
  // A locked holder is a plain view, so it is not announced as a button that would do nothing.
  if (!onPress) return <View style={s.person}>{person}</View>;
  return (
    <Pressable role="button" aria-label={`Cargo de ${name}`} aria-expanded={isOpen} onPress={onPress} style={s.person}>
      {person}
      <Text style={s.action}>{isOpen ? 'Fechar' : 'Mudar'}</Text>
    </Pressable>
  );
}

/**
 * person and name style both the people to choose from and the rows of holders, so a change here
 * affects the two lists.
 */
const makeStyles = styles((t) => ({
  person: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 38, borderRadius: t.radiusSm },
  grows: { flex: 1 },
  name: { flexShrink: 1, fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
  action: { fontFamily: t.font, fontSize: 13, fontWeight: '600', color: t.prt },
}));
