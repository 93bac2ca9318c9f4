import { View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { localpart } from '../../../text/nick';
import { IconBtn } from '../../../ui/IconBtn';
import { Paragraph } from '../../../ui/Paragraph';
import { ProfileCover } from './ProfileCover';

export const OwnProfile = ({ app }: { app: AppContext }) => <PerfilSocial app={app} userId={app.session.userId} root />;

export default function PerfilSocial({ app, userId, root }: { app: AppContext; userId: string; root?: boolean }) {
  return (
    <View>
      <ProfileCover />
      {!root && <IconBtn n="back" label="Voltar" onPress={app.nav.back} />}
      <IconBtn n="gear" label="Menu" onPress={() => app.nav.push({ k: 'voceMenu' })} />
      <Paragraph>{localpart(userId)}</Paragraph>
    </View>
  );
}
