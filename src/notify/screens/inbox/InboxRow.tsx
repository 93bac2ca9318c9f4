/*
 * Draws one inbox item: a sign for its kind or sender, its words, and buttons at the side. The
 * `selected` prop switches the whole row between two modes, a button with a menu and a checkbox
 * without side buttons. Accepting a friend runs in an action of the row's own, while the state of
 * an app update comes from outside. Errors from either appear under the item's text.
 */
import { memo } from 'react';
import { Pressable, Text, View } from 'react-native';
import { dotted } from '../../../base/strings';
import { activityAgo } from '../../../community/activity';
import { onHold } from '../../../platform/views/TapGuard';
import { accountBeside } from '../../../text/nick';
import { mix } from '../../../themes/contrast';
import { Avatar } from '../../../ui/Avatar';
import { Botao } from '../../../ui/Botao';
import { Count } from '../../../ui/Count';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import { IconBtn } from '../../../ui/IconBtn';
import { ink } from '../../../ui/ink';
import { Tick } from '../../../ui/Tick';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import type { InboxItem } from '../../inboxItems';
import type { Atualizacao } from '../../services/useAtualizacao';
import { KINDS } from './kinds';

interface Props {
  item: InboxItem;
  /** The user's own id. */
  me: string;
  /**
   * Shared by the list's rows and on the server's time, as `ts` is compared with it.
   */
  now: number;
  /**
   * Adds the tint, the dot, the bold title and the spoken "Novo". The list passes false for it in
   * the archive.
   */
  fresh: boolean;
  archived: boolean;
  /** Undefined while nothing is being selected. */
  selected?: boolean;
  onPress(item: InboxItem): void;
  /**
   * Reached by a long press and by the dots button, so the menu doesn't depend on knowing the
   * gesture.
   */
  onOptions(item: InboxItem): void;
  /**
   * A rejection is caught by the row's action and shown in the row.
   */
  onAccept(userId: string): Promise<unknown>;
  /** Only for the row that offers an update of the app. */
  atualizacao?: Atualizacao;
}

/**
 * Memoised, so the handlers passed in should keep their identity between renders; a new function
 * for each render would draw each row again.
 */
export const InboxRow = memo((props: Props) => {
  const { item, me, now, fresh, archived, selected, onPress, onOptions, onAccept, atualizacao } = props;
  const { kind, title, ts, live, pending, userId, who } = item;
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Belongs to this row: accepting one request leaves the buttons of the others usable.
  const accepting = useAction();
  // Only requests have a `userId`: an impostor's must not pass for a friend's.
  const detail = dotted(userId && who && accountBeside(who.name, userId, me), item.detail);
  // Compared with undefined, because false is a meaningful value: selecting is on and this row
  // isn't chosen.
  const isSelecting = selected !== undefined;
  // An event shows no age. The empty string drops both the line and its part of the spoken label.
  const when = kind === 'event' ? '' : activityAgo(ts, now);
  // An error in accepting comes before one from the update. For an update row it also turns the
  // button into "Tentar de novo".
  const error = accepting.error || atualizacao?.error;
  const options = () => onOptions(item);
  // While selecting, the row acts as a checkbox and has no long press, and a pending item can't be
  // chosen. Otherwise it is a button whose long press opens the options.
  const role = isSelecting
    ? ({ role: 'checkbox', 'aria-checked': selected, disabled: pending } as const)
    : ({
        role: 'button',
        ...onHold(options, archived ? 'Voltar para a caixa' : 'Arquivar'),
        accessibilityHint: 'Toque longo para arquivar',
      } as const);

  return (
    <View style={[s.row, fresh && s.fresh]}>
      <Pressable
        {...role}
        aria-label={`${fresh ? 'Novo. ' : ''}${KINDS[kind].label}: ${title}. ${detail}${when && `, ${when}`}`}
        delayLongPress={350}
        onPress={() => onPress(item)}
        style={({ pressed }) => [s.main, pressed && s.pressed]}
      >
        {isSelecting && <Tick on={selected} dimmed={pending} />}
        <Sign item={item} />
        <View style={s.words}>
          <View style={s.firstLine}>
            {live && <Count label="AGORA" color={t.de} />}
            <Text numberOfLines={2} style={[s.title, fresh && s.bold]}>
              {title}
            </Text>
            {fresh && <View style={s.dot} />}
          </View>
          {!!detail && (
            <Text numberOfLines={2} style={s.detail}>
              {detail}
            </Text>
          )}
          {!!when && <Text style={[s.meta, fresh && s.lit]}>{when}</Text>}
          {pending && isSelecting && <Text style={s.meta}>responda o pedido para poder excluir</Text>}
          {pending && archived && <Text style={s.meta}>arquivado · sem resposta</Text>}
          {!!error && (
            <Text role="alert" accessibilityLiveRegion="assertive" style={s.error}>
              {error}
            </Text>
          )}
        </View>
      </Pressable>
      {!isSelecting && (
        <View style={s.buttons}>
          {kind === 'friend' && userId && (
            <Botao
              small
              primary
              label="Aceitar"
              name={`Aceitar amizade de ${who?.name ?? userId}`}
              busy={accepting.busy}
              onPress={() => accepting.run(() => onAccept(userId))}
            />
          )}
          {atualizacao && (
            <Botao
              small
              primary
              label={atualizacao.busy ? 'Baixando…' : error ? 'Tentar de novo' : 'Atualizar'}
              name="Atualizar o app"
              disabled={atualizacao.busy}
              onPress={atualizacao.apply}
            />
          )}
          <IconBtn
            n="dots"
            color={t.mf}
            label={archived ? 'Opções: voltar para a caixa' : 'Opções: arquivar'}
            onPress={options}
          />
        </View>
      )}
    </View>
  );
});

/** The sender's avatar with a badge for the kind, or the kind's icon. */
function Sign({ item: { kind, who, live } }: { item: InboxItem }) {
  // With a sender, the kind shrinks to a badge on the avatar; without one, its icon fills a tile.
  // Both are 42 wide, which keeps the titles in line.
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { icon } = KINDS[kind];
  // Something live takes the theme's `de` colour whatever its kind, the same as the "AGORA" mark
  // in the row.
  const color = t[live ? 'de' : KINDS[kind].color];
  return who ? (
    <View>
      <Avatar id={who.id} name={who.name} size={42} />
      <View style={[s.badge, { backgroundColor: color }]}>
        <Icon n={icon} s={11} c={t.card} />
      </View>
    </View>
  ) : (
    <View style={[s.tile, { backgroundColor: `${color}24` }]}>
      <Icon n={icon} s={20} c={color} />
    </View>
  );
}

/**
 * The row's height follows the theme's density: a `space` of 1.25 turns the vertical padding of 12
 * into 15, rounded to whole units.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  // Shared by the tile and the badge. `as const` keeps the literal types that the style properties
  // ask for.
  const centred = { alignItems: 'center', justifyContent: 'center' } as const;
  return {
    row: { flexDirection: 'row', borderBottomWidth: 1, borderBottomColor: t.bd, backgroundColor: t.card },
    fresh: { backgroundColor: mix(t.card, t.pr, 0.06) },
    main: {
      flex: 1,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingLeft: 16,
      paddingRight: 8,
      paddingVertical: Math.round(12 * t.space),
    },
    pressed: { backgroundColor: t.sec },
    words: { flex: 1, gap: 2 },
    firstLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    title: f(14.5, { flexShrink: 1, fontWeight: '500' }),
    bold: { fontWeight: '700' },
    dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: t.pr },
    detail: f(13, { color: t.mf }),
    meta: f(11.5, { fontFamily: t.mono, color: t.mf }),
    lit: { color: t.prt },
    error: f(12.5, { color: ink(t.de, t) }),
    buttons: { flexDirection: 'row', alignItems: 'center', gap: 2, paddingRight: 6 },
    tile: { ...centred, width: 42, height: 42, borderRadius: t.radiusSm },
    badge: {
      ...centred,
      position: 'absolute',
      right: -4,
      bottom: -4,
      width: 22,
      height: 22,
      borderWidth: 2,
      borderColor: t.card,
      borderRadius: 11,
    },
  };
});
