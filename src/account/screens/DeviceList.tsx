/*
 * Lists the account's devices as rows that rename on a tap, with buttons that end one session or
 * all the others at once. It keeps no state of its own: it reports presses through `onRename` and
 * `onSignOut`, and the parent answers by changing `devices` and `leaving`. While `leaving` holds a
 * device, the sign-out buttons are disabled, so a second request cannot start from here.
 */
import { Text, View } from 'react-native';
import { shortWhen } from '../../base/dates';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { Icon } from '../../ui/Icon';
import { ListRow } from '../../ui/ListRow';
import { styles, useStyles, useTheme } from '../../ui/theme';
import type { OwnDevice } from '../devices';

interface Props {
  devices: OwnDevice[];
  /** Those whose sessions are being ended. */
  leaving: OwnDevice[];
  onRename(device: OwnDevice): void;
  onSignOut(devices: OwnDevice[]): void;
}

export function DeviceList({ devices, leaving, onRename, onSignOut }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The current device is left out, so the button for all the others cannot end this session. That
  // button needs at least two others; for a single one, the button in its row does the same.
  const others = devices.filter(({ current }) => !current);
  // A row is busy only if its device is the single one leaving. With three leaving, no row is busy
  // and the button below reads "Encerrando…" instead. An undefined `verified` gets the key icon
  // but not the text "não verificado", which needs an explicit false.
  return (
    <>
      <Framed>
        {devices.map((device) => (
          <ListRow
            key={device.id}
            lead={
              <View style={s.tile}>
                {device.verified ? <Icon n="check" s={20} c={t.ok} /> : <Icon n="key" s={20} c={t.mf} />}
              </View>
            }
            title={device.name}
            name={`${device.name}. Tocar para renomear`}
            onPress={() => onRename(device)}
            right={
              !device.current && (
                <Botao
                  small
                  label="Encerrar"
                  name={`Encerrar a sessão em ${device.name}`}
                  disabled={leaving.length > 0}
                  busy={leaving.length === 1 && leaving[0]?.id === device.id}
                  onPress={() => onSignOut([device])}
                />
              )
            }
          >
            <Text style={s.sub}>
              {device.current ? <Text style={s.current}>este aparelho</Text> : seen(device)}
              {device.ip && ` · ${device.ip}`}
              {device.verified === false && ' · não verificado'}
            </Text>
          </ListRow>
        ))}
      </Framed>
      {others.length > 1 && (
        <Botao
          danger
          label={leaving.length > 1 ? 'Encerrando…' : 'Encerrar todas as outras sessões'}
          disabled={leaving.length > 0}
          onPress={() => onSignOut(others)}
        />
      )}
    </>
  );
}

const seen = ({ lastSeen, id }: OwnDevice): string => (lastSeen ? `visto ${shortWhen(lastSeen)}` : id);

const makeStyles = styles((t) => ({
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 40,
    height: 40,
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
  },
  sub: { fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.mf },
  current: { fontWeight: '600', color: t.ok },
}));
