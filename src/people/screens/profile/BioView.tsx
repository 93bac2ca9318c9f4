/*
 * Shows what a person wrote about themselves: a text, one link and a pill for each social network
 * with an address. The parts are independent, so a missing one leaves no trace, and with none of
 * them nothing is rendered.
 */
import { Text, View } from 'react-native';
import { fontOf } from '../../../ui/font';
import { Link } from '../../../ui/Link';
import { Pills } from '../../../ui/Pill';
import { styles, useStyles } from '../../../ui/theme';
import { linkLabel, type ProfileBio, SOCIAL_LABEL, SOCIAL_NETS } from '../../profile';

export function BioView({ bio }: { bio?: ProfileBio }) {
  // Stands above both early returns, because React needs the same hooks on each render and the bio
  // may come later than the first one.
  const s = useStyles(makeStyles);
  if (!bio) return null;
  const { vorla, link, social } = bio;
  // Follows the order of SOCIAL_NETS and drops networks with a missing or empty address, which is
  // why the address can be asserted with `!` further down.
  const nets = SOCIAL_NETS.filter((net) => social[net]);
  if (!vorla && !link && !nets.length) return null;
  return (
    <View style={s.bio}>
      {!!vorla && <Text style={s.about}>{vorla}</Text>}
      {!!link && (
        <Text numberOfLines={1} style={s.link}>
          <Link url={link}>{linkLabel(link)}</Link>
        </Text>
      )}
      {nets.length > 0 && (
        <Pills>
          {nets.map((net) => (
            <Link key={net} url={social[net]!} style={s.net}>
              {SOCIAL_LABEL[net]}
            </Link>
          ))}
        </Pills>
      )}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    bio: { gap: 8 },
    // Clipped, because combining accents can be piled up to any height.
    about: f(14.5, { lineHeight: 21, overflow: 'hidden' }),
    link: f(14, { fontWeight: '600', color: t.prt }),
    net: f(13, {
      paddingHorizontal: 12,
      paddingVertical: 7,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: 99,
      fontWeight: '600',
      textDecorationLine: 'none',
    }),
  };
});
