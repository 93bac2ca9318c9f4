/*
 * Draws a shared place or contact as a card with an action. `ElementoView` picks the card by what
 * the line carries, and both cards share their styles and the `Action` button. Opening the map
 * goes through the platform's link handling, while starting a conversation is left to the caller.
 */
import { Linking, Pressable, Text, View } from 'react-native';
import { ignore } from '../../base/ignore';
import { coords, mapUrl } from '../../session/messages/sharing';
import type { ChatLine, SharedContact, SharedLocation } from '../../session/records';
import { cardStyle } from '../../ui/card';
import { Label } from '../../ui/Label';
import { styles, useStyles } from '../../ui/theme';

/** A place or a person that somebody shared. */
export function ElementoView({ l, onDm }: { l: ChatLine; onDm?(userId: string): void }) {
  // A location wins if a line has both, and a line with neither draws nothing.
  if (l.location) return <Place place={l.location} />;
  return l.contact ? <Person contact={l.contact} onDm={onDm} /> : null;
}

/**
 * The accuracy is compared with `undefined`, so a value of 0 still shows as “precisão de 0 m”. An
 * empty label is left out.
 */
function Place({ place }: { place: SharedLocation }) {
  const s = useStyles(makeStyles);
  const { lat, lon, accuracy, label } = place;
  const point = coords(lat, lon);
  return (
    <View role="group" aria-label={`Localização ${point}`} style={s.card}>
      <Label>Localização</Label>
      {!!label && <Text style={s.name}>{label}</Text>}
      <Text style={s.detail}>
        {point}
        {accuracy !== undefined && ` · precisão de ${accuracy} m`}
      </Text>
      <Action role="link" label="Abrir no mapa" onPress={() => ignore(Linking.openURL(mapUrl(place)))} />
    </View>
  );
}

/**
 * Without `onDm` the card is only for reading. The callback gets the user id, since a name needn't
 * be unique.
 */
function Person({ contact: { name, userId, vorla }, onDm }: { contact: SharedContact; onDm?(userId: string): void }) {
  const s = useStyles(makeStyles);
  return (
    <View role="group" aria-label={`Contato ${name}`} style={s.card}>
      <Label>Contato</Label>
      <Text style={s.name}>{name}</Text>
      <Text style={s.detail}>{userId}</Text>
      {!!vorla && <Text style={s.about}>{vorla}</Text>}
      {onDm && <Action role="button" label="Conversar" onPress={() => onDm(userId)} />}
    </View>
  );
}

/**
 * The role tells screen readers what to expect: a link for the map, a button for an action inside
 * the app.
 */
function Action({ role, label, onPress }: { role: 'link' | 'button'; label: string; onPress(): void }) {
  const s = useStyles(makeStyles);
  return (
    <Pressable role={role} onPress={onPress} style={({ pressed }) => [s.button, pressed && s.pressed]}>
      <Text style={s.action}>{label}</Text>
    </Pressable>
  );
}

/**
 * `cardStyle` is spread last in `card`, so on a clash its values replace the ones above it.
 */
const makeStyles = styles((t) => ({
  card: {
    gap: 4,
    maxWidth: 420,
    padding: 14,
    ...cardStyle(t),
  },
  name: { fontFamily: t.font, fontSize: t.textSize + 1, fontWeight: '700', color: t.fg },
  detail: { fontFamily: t.font, fontSize: 13, color: t.mf },
  about: { fontFamily: t.font, fontSize: t.textSize, lineHeight: t.textSize * 1.4, color: t.fg },
  button: {
    alignSelf: 'flex-start',
    justifyContent: 'center',
    minHeight: 44,
    marginTop: 6,
    paddingHorizontal: 16,
    borderRadius: t.radiusSm,
    backgroundColor: t.pr,
  },
  pressed: { opacity: 0.75 },
  action: { fontFamily: t.font, fontSize: t.textSize, fontWeight: '700', color: t.onPr },
}));
