/*
 * Turns an invite code into one of four views: waiting, failed with a retry, a dead invite, or the
 * card of a live one. The same isDead flag picks the buttons below: a dead invite leaves only the
 * way on without it, while in the other states both account buttons can be tapped, even before the
 * preview has loaded. The page does not accept the invite itself; it passes the user's choice to
 * the caller through onAuth and onSkip.
 */
import { ScrollView, Text, View } from 'react-native';
import type { SignInMode } from '../../../app/signIn';
import { DISPLAY } from '../../../themes/themeTokens';
import { Botao } from '../../../ui/Botao';
import { BrandMark } from '../../../ui/BrandMark';
import { Failed } from '../../../ui/Failed';
import { Page } from '../../../ui/Page';
import { Paragraph } from '../../../ui/Paragraph';
import { styles, useStyles } from '../../../ui/theme';
import { Waiting } from '../../../ui/Waiting';
import { inviteChannelLabel } from '../../invites';
import { InviteCard, InviteDead, type PreviewApi, usePreview } from './InviteCard';

interface Props {
  api: PreviewApi;
  code: string;
  /**
   * channelLabel is missing when the user taps before the preview has loaded or after it failed,
   * so the receiver has to cope without it.
   */
  onAuth(mode: SignInMode, channelLabel?: string): void;
  /** Goes on without the invite. */
  onSkip(): void;
}

/** What an invite link shows to somebody who is not signed in. */
export function InviteLanding({ api, code, onAuth, onSkip }: Props) {
  const s = useStyles(makeStyles);
  // The error is looked at only while there is no preview, and load doubles as the retry of that
  // failure view.
  const { value: preview, error, load, isDead } = usePreview(api, code);
  const label = preview && inviteChannelLabel(preview);
  return (
    <Page>
      <View style={s.brand}>
        <BrandMark size={28} />
        <Text style={s.word}>
          vorla<Text style={s.point}>.</Text>
        </Text>
      </View>
      <ScrollView contentContainerStyle={[s.column, s.middle]}>
        {!preview && (error ? <Failed text={error} onRetry={load} /> : <Waiting />)}
        {preview && (isDead ? <InviteDead preview={preview} /> : <InviteCard preview={preview} />)}
        {preview && !isDead && (
          <Paragraph style={s.note}>Entre ou crie sua conta: depois disso você cai direto no canal.</Paragraph>
        )}
      </ScrollView>
      <View style={s.column}>
        {isDead ? (
          <Botao primary label="Continuar para o Vorla" onPress={onSkip} />
        ) : (
          <>
            <Botao primary label="Criar conta" onPress={() => onAuth('register', label)} />
            <Botao label="Já tenho conta · Entrar" onPress={() => onAuth('login', label)} />
          </>
        )}
      </View>
    </Page>
  );
}

const makeStyles = styles((t) => ({
  brand: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 20 },
  word: { fontFamily: DISPLAY, fontSize: 22, color: t.fg },
  point: { color: '#ffc800' },
  column: { alignSelf: 'center', width: '100%', maxWidth: 460, gap: 10, padding: 20 },
  middle: { flexGrow: 1, justifyContent: 'center', gap: 16 },
  note: { textAlign: 'center' },
}));
