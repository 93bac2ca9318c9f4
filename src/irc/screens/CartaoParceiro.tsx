/*
 * Shows one channel of a partner network as a card that can be pressed as a whole. It holds no
 * state and hands its own data back through onAbre; whether the channel is open and what went
 * wrong come in from the parent. Being open changes only the wording, from entering to opening,
 * and the press calls the same function in both cases.
 */
import { memo } from 'react';
import { Pressable, Text, View } from 'react-native';
import { shortCounted } from '../../base/numbers';
import { roundPeople } from '../../channels/discovery';
import { cardStyle } from '../../ui/card';
import { Note } from '../../ui/form/rows';
import { Tag } from '../../ui/Tag';
import { styles, useStyles } from '../../ui/theme';
import type { PartnerCard } from '../partnerCards';

interface Props {
  p: PartnerCard;
  /** The channel is open already. */
  dentro: boolean;
  erro?: string;
  /**
   * Gets the card, so a list can pass one function to all its cards. memo skips a redraw only
   * while p and onAbre stay the same objects.
   */
  onAbre(card: PartnerCard): void;
}

/** A partner network's channel among those to discover. */
export const CartaoParceiro = memo(({ p, dentro, erro, onAbre }: Props) => {
  const s = useStyles(makeStyles);
  const { canal, rede, pessoas } = p;
  // Puts # in place of the first character, whatever that was: "&jogos" shows as "#jogos".
  const name = `#${canal.slice(1)}`;
  // Only undefined hides the count; 0 is still put into words.
  const people = pessoas === undefined ? '' : ` · ${shortCounted(roundPeople(pessoas), 'pessoa')}`;
  return (
    <Pressable
      role="button"
      aria-label={`${dentro ? 'Abrir' : 'Entrar em'} ${name}, canal parceiro da rede ${rede}`}
      onPress={() => onAbre(p)}
      style={({ pressed }) => [s.card, pressed && s.pressed]}
    >
      <View style={s.about}>
        <View style={s.line}>
          <Text numberOfLines={1} style={s.name}>
            {name}
          </Text>
          <Tag label="Parceiro" tone="accent" />
        </View>
        <Note>
          {/^rede /i.test(rede) ? rede : `Rede ${rede}`}
          {people}
        </Note>
        {!!erro && <Note alert>{erro}</Note>}
      </View>
      <Text style={s.action}>{dentro ? 'Abrir' : 'Entrar'}</Text>
    </Pressable>
  );
});

const makeStyles = styles((t) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginHorizontal: 16,
    padding: 14,
    ...cardStyle(t),
  },
  pressed: { backgroundColor: t.sec },
  about: { flex: 1, gap: 4 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flexShrink: 1, fontFamily: t.mono, fontSize: 16, fontWeight: '700', color: t.fg },
  action: { fontFamily: t.font, fontSize: 14, fontWeight: '700', color: t.prt },
}));
