import { scryptSync, timingSafeEqual } from 'node:crypto';
import { type Json, record, text } from '../../src/base/json';
import { isNetworkName } from '../../src/session/people/accounts';
import { imitates } from '../../src/text/lookalikes';
import { APP_ACCOUNTS, SERVICES } from '../product/services';
import { noteDeviceChange } from './deviceLists';
import { randomId } from './events';
import { type Account, type Device, type Homeserver, MatrixError } from './homeserver';
import { defaultPushRules } from './pushRules';

/** Cheap on purpose: tests open accounts by the hundred, and the hashes stay in a folder that only its owner reads. */
const hash = (password: string, salt: string): Buffer => scryptSync(password.normalize('NFKC'), salt, 32, { N: 1024 });

/** Salts and hashes a password for storage. */
export function sealPassword(password: string): string {
  const salt = randomId(24);
  return `${salt}:${hash(password, salt).toString('base64url')}`;
}

/** An account made by single sign-on has no password, and none matches it. */
function passwordMatches(account: Account, password: string): boolean {
  const [salt, expected] = account.password.split(':');
  return Boolean(salt && expected) && timingSafeEqual(hash(password, salt!), Buffer.from(expected!, 'base64url'));
}

/** The account that somebody means by a name or a whole user id, in any letter case. */
export const findAccount = (hs: Homeserver, user: string): Account | undefined =>
  hs.accounts.get((user.startsWith('@') ? user : `@${user}:${hs.name}`).toLowerCase());

/** Whether a name belongs to the network or to one of its apps. */
export const isReserved = (name: string): boolean => isNetworkName(name) || Object.hasOwn(APP_ACCOUNTS, name);

/** Refuses a name that is invalid, reserved or taken. */
export function checkNewName(hs: Homeserver, name: string): void {
  const problem = !/^[a-z0-9=_.\-/+]+$/.test(name)
    ? "User ID can only contain characters a-z, 0-9, or '=_-./+'"
    : name.startsWith('_')
      ? 'User ID may not begin with _'
      : /^\d+$/.test(name)
        ? 'Numeric user IDs are reserved for guest users.'
        : `@${name}:${hs.name}`.length > 255
          ? 'User ID may not be longer than 255 characters'
          : undefined;
  if (problem) throw new MatrixError(400, 'M_INVALID_USERNAME', problem);
  if (isReserved(name) || imitates(name))
    throw new MatrixError(400, 'M_EXCLUSIVE', 'This user ID is reserved by an application service.');
  if (findAccount(hs, name)) throw new MatrixError(400, 'M_USER_IN_USE', 'User ID already taken.');
}

const PASSWORD_MIN = 8;

export function checkNewPassword(password: string): void {
  if (!password) throw new MatrixError(400, 'M_MISSING_PARAM', 'Missing password');
  if (password.length < PASSWORD_MIN)
    throw new MatrixError(400, 'M_WEAK_PASSWORD', `Password must be at least ${PASSWORD_MIN} characters long`);
}

/** Authenticates by password, at sign-in and when a signed-in user has to confirm who they are. */
export function accountByPassword(hs: Homeserver, submission: Json): Account {
  const identifier = record(submission.identifier ?? { type: 'm.id.user', user: submission.user });
  if (identifier.type !== 'm.id.user' || typeof identifier.user !== 'string')
    throw new MatrixError(400, 'M_INVALID_PARAM', 'Invalid login submission');
  const account = findAccount(hs, identifier.user);
  if (!account || !passwordMatches(account, text(submission.password)))
    throw new MatrixError(403, 'M_FORBIDDEN', 'Invalid username or password');
  return account;
}

/** Opens an account; without a password it can only be entered by single sign-on. */
export function createAccount(hs: Homeserver, localpart: string, password?: string): Account {
  const userId = `@${localpart}:${hs.name}`;
  if (hs.accounts.has(userId)) throw new MatrixError(400, 'M_USER_IN_USE', 'User ID already taken.');
  const account: Account = {
    userId,
    password: password === undefined ? '' : sealPassword(password),
    displayname: localpart,
    devices: new Map(),
    accountData: new Map([['m.push_rules', { content: defaultPushRules(userId), position: hs.advance() }]]),
    roomAccountData: new Map(),
  };
  hs.accounts.set(userId, account);
  return account;
}

/** Creates the network's service and app accounts; those of an earlier run get this password and are signed out. */
export function openServiceAccounts(hs: Homeserver, password: string): void {
  for (const name of Object.keys(SERVICES)) {
    const account = findAccount(hs, name) ?? createAccount(hs, name);
    account.password = sealPassword(password);
    for (const device of [...account.devices.values()]) closeDevice(hs, account, device);
  }
}

/** Signs a device in with a new token; one that was signed in before keeps its keys and loses its old token. */
export function openDevice(hs: Homeserver, account: Account, id?: string, displayName?: string): Device {
  const known = id ? account.devices.get(id) : undefined;
  if (known) hs.tokens.delete(known.accessToken);
  const device: Device = known ?? {
    id: id || randomId(8),
    displayName: displayName ?? '',
    accessToken: '',
    lastSeen: hs.clock.now(),
    inbox: [],
    oneTimeKeys: new Map(),
    fallbackKeys: new Map(),
  };
  device.accessToken = randomId(24);
  account.devices.set(device.id, device);
  hs.tokens.set(device.accessToken, { account, device });
  return device;
}

export function closeDevice(hs: Homeserver, account: Account, device: Device): void {
  hs.tokens.delete(device.accessToken);
  account.devices.delete(device.id);
  noteDeviceChange(hs, account);
}
