import { File, Paths } from 'expo-file-system';
import { type TurboModule, TurboModuleRegistry } from 'react-native';
import { parseJson, record } from '../base/json';

interface Identification extends TurboModule {
  getVisitorData(apiKey: string, region: string): Promise<{ visitor_id?: unknown; event_id?: unknown }>;
}

/** The client of the device-identification service; only builds that use the service bring its native module. */
export const identification = TurboModuleRegistry.get<Identification>('VorlaAparelho');

const file = () => new File(Paths.document, 'vorla-aparelho.json');

/** What this device keeps beyond a sign-out: for each account, when it was last reported. */
export const reportTimes = {
  /** A missing or unreadable file counts as empty. */
  read: (): Promise<Record<string, unknown>> =>
    file()
      .text()
      .then(parseJson, () => null)
      .then(record),
  write: async (times: Record<string, unknown>): Promise<void> => file().write(JSON.stringify(times)),
};
