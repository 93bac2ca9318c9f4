import { path } from '../../src/api/operation';
import { text } from '../../src/base/json';
import { type Matrix, MatrixRefusal } from './matrix';

/** The accounts through which apps speak in channels, by the app's id. */
export const APP_ACCOUNTS = { zembaroo: 'Zembaroo', sorteio: 'Sorteio' };

/** The network's own accounts, by name and as people see them. */
export const SERVICES = {
  chanserv: 'ChanServ',
  nickserv: 'NickServ',
  botserv: 'BotServ',
  operserv: 'OperServ',
  ...APP_ACCOUNTS,
};

/** Their password on a homeserver that runs on this computer, unless a setting names another. */
export const LOCAL_SERVICE_PASSWORD = 'rede de teste';

interface Service {
  userId: string;
  token: string;
}

export type Services = Record<keyof typeof SERVICES, Service>;

export const isService = ({ services }: { services: Services }, id: string): boolean =>
  Object.values(services).some(({ userId }) => userId === id);

/** Signs the network's accounts in, and registers those that the homeserver lacks. */
export async function openServices(matrix: Matrix, password: string): Promise<Services> {
  const login = (name: string) =>
    matrix('', 'POST', '/login', {
      type: 'm.login.password',
      identifier: { type: 'm.id.user', user: name },
      password,
    });
  const register = (username: string) =>
    matrix('', 'POST', '/register', { username, password, auth: { type: 'm.login.dummy' } });
  const unlessRefused = (error: unknown) => {
    if (!(error instanceof MatrixRefusal)) throw error;
  };

  const open = async ([name, shown]: [string, string]): Promise<[string, Service]> => {
    // The last login is for a race: another server of this network may register the account at the same moment.
    const reply =
      (await login(name).catch(unlessRefused)) ?? (await register(name).catch(unlessRefused)) ?? (await login(name));
    const service = { userId: text(reply.user_id), token: text(reply.access_token) };
    await matrix(service.token, 'PUT', path`/profile/${service.userId}/displayname`, { displayname: shown });
    return [name, service];
  };
  return Object.fromEntries(await Promise.all(Object.entries(SERVICES).map(open))) as Services;
}
