/*
 * Closes the onboarding with the account's age band and a single button. The band alone decides
 * the screen: 'under13' gets the blocked look and a logout button, while any other gets the way
 * in.
 */
import { View } from 'react-native';
import { Botao } from '../../../ui/Botao';
import { Icon } from '../../../ui/Icon';
import { Paragraph } from '../../../ui/Paragraph';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { type AgeInfo, bandNotice } from '../../age';
import { AgeBandLine } from '../AgeBandLine';
import { Titulo } from './Titulo';

interface Props {
  /**
   * When missing, it counts as 'unknown', which lets the user in.
   */
  age?: AgeInfo;
  onDone(): void;
  onLogout(): void;
}

/** The way into the app, or, for an account that is too young, out of it. */
export function ProntoStep({ age = { band: 'unknown' }, onDone, onLogout }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const stopped = age.band === 'under13';
  const notice = bandNotice(age);
  // The `24` added to the colour is a hex alpha, 36 of 255 or about 14%, so the theme colours used
  // here must be six-digit hex.
  return (
    <>
      <View style={[s.circle, { backgroundColor: `${stopped ? t.de : t.pr}24` }]}>
        <Icon n={stopped ? 'block' : 'check'} s={34} c={stopped ? t.de : t.prt} />
      </View>
      <Titulo text={stopped ? 'Ainda não dá para usar o Vorla' : 'Tudo pronto'} />
      <AgeBandLine age={age} />
      {!!notice && <Paragraph>{notice}</Paragraph>}
      {!stopped && <Paragraph>Você vê sua faixa a qualquer hora em Você.</Paragraph>}
      {stopped ? (
        <Botao label="Sair" icon="logout" danger onPress={onLogout} />
      ) : (
        <Botao label="Entrar no Vorla" primary onPress={onDone} />
      )}
    </>
  );
}

const makeStyles = styles(() => ({
  circle: { alignItems: 'center', justifyContent: 'center', width: 68, height: 68, borderRadius: 34 },
}));
