import { createClient, type MatrixError } from 'matrix-js-sdk';
import { list, record, text, texts } from '../../base/json';
import { ANSWER_MS } from '../../base/promises';
import { sha256Hex } from '../../text/digest';
import type { Credentials } from '../records';

const DUMMY = 'm.login.dummy';
const TOKEN = 'm.login.registration_token';

interface Stage {
  type: string;
  token?: string;
  session?: string;
}

interface Registered {
  user_id: string;
  access_token?: string;
  device_id?: string;
}

export class CodigoDeConviteNecessario extends Error {
  override readonly name = 'CodigoDeConviteNecessario';
  readonly invalido: boolean;

  constructor(invalido = false) {
    super(
      invalido
        ? 'Esse código de convite não vale (errado, já usado ou vencido).'
        : 'Para criar conta agora é preciso um código de convite.',
    );
    this.invalido = invalido;
  }
}

/** The next stage of a registration (user-interactive authentication), in the first flow that the app can complete. */
export function proximaEtapa(flows: { stages: string[] }[], completed: string[], inviteCode?: string): Stage {
  const doable = (stage: string) => stage === DUMMY || (stage === TOKEN && inviteCode !== undefined);
  const flow = flows.find(({ stages }) => stages.every(doable));
  if (!flow) {
    if (flows.some(({ stages }) => stages.includes(TOKEN))) throw new CodigoDeConviteNecessario();
    throw new Error('O servidor pede uma etapa de cadastro que o app ainda não faz.');
  }
  const next = flow.stages.find((stage) => !completed.includes(stage)) ?? flow.stages.at(-1);
  return next === TOKEN ? { type: TOKEN, token: inviteCode?.trim() } : { type: DUMMY };
}

/** Repeats a registration until the server has had all the stages that it asks for. */
export async function cadastrar<T>(send: (auth?: Stage) => Promise<T>, inviteCode?: string): Promise<T> {
  let auth: Stage | undefined;
  for (let attempt = 0; attempt < 4; attempt += 1) {
    try {
      return await send(auth);
    } catch (error) {
      const data = record((error as MatrixError).data);
      if (!data.session || !data.flows) throw error;
      const completed = texts(data.completed);
      if (auth && data.errcode && !completed.includes(auth.type)) {
        if (auth.type === TOKEN) throw new CodigoDeConviteNecessario(true);
        throw new Error(text(data.error) || 'o servidor recusou o cadastro');
      }
      const flows = list(data.flows).map((flow) => ({ stages: texts(record(flow).stages) }));
      auth = { ...proximaEtapa(flows, completed, inviteCode), session: text(data.session) };
    }
  }
  throw new Error('o cadastro não terminou');
}

const credentials = (baseUrl: string, { user_id, access_token, device_id }: Registered): Credentials => {
  if (!access_token || !device_id) throw new Error('cadastro sem token');
  return { baseUrl, userId: user_id, accessToken: access_token, deviceId: device_id };
};

export async function login(
  baseUrl: string,
  nick: string,
  password: string,
  deviceName = 'Vorla',
): Promise<Credentials> {
  const user = nick.replace(/^@/, '').replace(/:.*$/s, '');
  const reply = await createClient({ baseUrl, localTimeoutMs: ANSWER_MS }).loginRequest({
    type: 'm.login.password',
    identifier: { type: 'm.id.user', user },
    password,
    initial_device_display_name: deviceName,
  });
  return credentials(baseUrl, reply);
}

/**
 * The stage that each registration without an answer was at, to retry it there. The account may have been made all the
 * same, and the server gives it only to the authentication session that made it. The key is a hash, so that no password
 * stays in memory, and leaves out the address: a retry may go to another one of the same homeserver.
 */
const unanswered = new Map<string, Stage>();

export async function register(
  baseUrl: string,
  nick: string,
  password: string,
  deviceName = 'Vorla',
  inviteCode?: string,
): Promise<Credentials> {
  const client = createClient({ baseUrl, localTimeoutMs: ANSWER_MS });
  const account = { username: nick, password, initial_device_display_name: deviceName };
  const key = sha256Hex(JSON.stringify(account));
  const reply = await cadastrar(async (auth = unanswered.get(key)) => {
    if (auth) unanswered.set(key, auth);
    try {
      const answer = await client.registerRequest({ ...account, ...(auth && { auth: auth as never }) });
      unanswered.delete(key);
      return answer;
    } catch (error) {
      if ((error as MatrixError).httpStatus === 400) unanswered.delete(key);
      throw error;
    }
  }, inviteCode);
  return credentials(baseUrl, reply);
}
