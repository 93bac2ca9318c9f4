import type { AuthDict, MatrixClient, MatrixError } from 'matrix-js-sdk';
import { refusalOf } from '../../base/failures';
import { list, record, text, texts } from '../../base/json';
import { isMissing } from '../../session/rooms/joining';
import { deviceNameError } from '../devices';

/** The next step of user-interactive authentication (UIA), in which somebody proves that they own the account. */
export type UiaStep =
  | { kind: 'password'; session?: string }
  | { kind: 'fallback'; stage: string; session: string }
  | { kind: 'unsupported' };

const PASSWORD = 'm.login.password';

/** Parses the 401 response that asks for user-interactive authentication. */
export const uiaNextStep = (reply: unknown): UiaStep => {
  const { flows, completed, session: given } = record(reply);
  const done = texts(completed);
  const session = text(given);
  const left = list(flows).map((flow) => texts(record(flow).stages).filter((stage) => !done.includes(stage)));
  if (left.some((stages) => stages.length && stages.every((stage) => stage === PASSWORD)))
    return { kind: 'password', ...(session && { session }) };
  const [stage] = left.flat();
  return stage && session ? { kind: 'fallback', stage, session } : { kind: 'unsupported' };
};

/** What a sign-out may have to ask the user. */
export interface AuthAsker {
  /** Null when the user gives up. */
  password(): Promise<string | null>;
  /** Opens the homeserver's page for a stage; true once the user says that it is done. */
  fallback(url: string): Promise<boolean>;
}

const MOST_REQUESTS = 4;

const deviceErrorText = (error: MatrixError): string => {
  if (isMissing(error)) return 'Esse aparelho já saiu da conta.';
  if (error.httpStatus === 429) return 'Muitas tentativas. Espere um pouco e tente de novo.';
  return refusalOf(error, 'Não deu para falar com o servidor.');
};

/** Ends the sessions of other devices; false when the user cancelled the authentication. */
export async function signOutDevices(client: MatrixClient, ids: string[], asker: AuthAsker): Promise<boolean> {
  const others = ids.filter((id) => id && id !== client.getDeviceId());
  if (!others.length) return true;
  let auth: AuthDict | undefined;
  for (let request = 1; ; request += 1) {
    const refusal: MatrixError | null = await client.deleteMultipleDevices(others, auth).then(
      () => null,
      (error) => error,
    );
    if (!refusal) return true;
    if (refusal.httpStatus !== 401 || !refusal.data?.flows) throw new Error(deviceErrorText(refusal));
    if (auth && 'password' in auth && refusal.errcode === 'M_FORBIDDEN')
      throw new Error('Senha errada. Tente de novo.');
    if (request === MOST_REQUESTS) throw new Error('O servidor não aceitou a confirmação. Tente de novo.');
    const proof = await prove(client, uiaNextStep(refusal.data), asker);
    if (!proof) return false;
    auth = proof;
  }
}

/** Takes one step of the authentication with the user; null when they cancel. */
async function prove(client: MatrixClient, step: UiaStep, asker: AuthAsker): Promise<AuthDict | null> {
  if (step.kind === 'unsupported') throw new Error('O servidor pede uma confirmação que o app ainda não sabe fazer.');
  const { session } = step;
  if (step.kind === 'fallback')
    return (await asker.fallback(client.getFallbackAuthUrl(step.stage, step.session))) ? { session } : null;
  const password = await asker.password();
  if (password === null) return null;
  const identifier = { type: 'm.id.user', user: client.getUserId() ?? '' };
  return { type: PASSWORD, identifier, password, ...(session && { session }) };
}

export async function renameDevice(client: MatrixClient, id: string, name: string): Promise<void> {
  const error = deviceNameError(name);
  if (error) throw new Error(error);
  await client.setDeviceDetails(id, { display_name: name.trim() }).catch((failure) => {
    throw new Error(deviceErrorText(failure));
  });
}
